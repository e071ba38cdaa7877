#pragma once

// What the rooms above hand over to the desktop: files to show, and those for its bin.
#include "platform/desktop/shell.h"
