#include "tests/cutter/line_speed.h"

// These two and <termios.h> exclude each other.
#include <asm/ioctls.h>
#include <asm/termbits.h>
#include <sys/ioctl.h>

unsigned ReadLineSpeed(int file) {
    termios2 settings{};
    return ioctl(file, TCGETS2, &settings) == 0 ? settings.c_ospeed : 0;
}
