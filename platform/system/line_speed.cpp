#include "platform/system/line_speed.h"

// These two and <termios.h> exclude each other.
#include <asm/ioctls.h>
#include <asm/termbits.h>
#include <sys/ioctl.h>

bool SetLineSpeed(int file, unsigned baudRate) {
    termios2 settings{};
    if (baudRate == 0 || ioctl(file, TCGETS2, &settings) != 0) return false;
    constexpr tcflag_t kBothWays = CBAUD | CBAUD << IBSHIFT;
    settings.c_cflag = (settings.c_cflag & ~kBothWays) | BOTHER;
    settings.c_ispeed = settings.c_ospeed = baudRate;
    if (ioctl(file, TCSETS2, &settings) != 0 || ioctl(file, TCGETS2, &settings) != 0) return false;
    // The port takes the nearest speed that it can make; 3 percent off can still be read.
    constexpr double kMostOff = 0.03;
    const double real = settings.c_ospeed;
    return real > baudRate * (1 - kMostOff) && real < baudRate * (1 + kMostOff);
}
