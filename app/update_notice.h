#pragma once

#include "toolkit/window_ref.h"

// Tells of a newer version and opens its page if the user likes.
void OfferUpdate(WindowRef owner);
