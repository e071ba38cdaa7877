#pragma once

// Makes Qt's own dialogs look like the program's, and keeps the marks of check boxes and options
// visible on dark desktops. Call it once the application has been made.
void ImproveStyle();
