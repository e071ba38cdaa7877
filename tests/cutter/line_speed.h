#pragma once

// At how many baud an open serial line runs.
unsigned ReadLineSpeed(int file);
