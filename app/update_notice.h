#pragma once

#include "platform/windows/window_types.h"

// Tells of a newer version and opens its page if the user likes.
void OfferUpdate(HWND owner);
