#include <cstdio>

int main() {
    std::puts("Vexora " VEXORA_VERSION);
    return 0;
}
