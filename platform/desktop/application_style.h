#pragma once

// Makes Qt's own dialogs look like the program's, and keeps check boxes, options and sliders
// visible on dark desktops. Call it once the application has been made.
void ImproveStyle();
