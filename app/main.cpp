#include <cstdio>
#include <string_view>

#include "app/application.h"
#include "foundation/version.h"

int main(int argc, char** argv) {
    if (argc == 2 && std::string_view(argv[1]) == "--version") {
        std::puts(("Vexora " + VersionText()).c_str());
        return 0;
    }
    return CRV_Application().Run(argc, argv);
}
