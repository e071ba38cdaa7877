#pragma once

// Gives an open serial line a speed that has no number of its own in the system, like 14400 baud.
// False when the port can't run at it.
[[nodiscard]] bool SetLineSpeed(int file, unsigned baudRate);
