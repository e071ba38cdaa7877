#pragma once

// Keeps the marks of check boxes and options visible on dark desktops. Call it once the application
// has been made.
void ImproveStyle();
