#pragma once

#include <string>

#include "platform/windows/window_types.h"

// The tips that show while the mouse rests on a control. One tooltip window serves all controls of
// its owner.
bool TooltipCreate(HWND& tooltip, HWND owner);
bool TooltipAddTool(HWND control, HWND tooltip, const std::string& text);
// False when there is no text of that number.
bool TooltipAddToolFromResource(int text_id, HWND control, HWND tooltip);
void TooltipDestroy(HWND tooltip);
