#pragma once

// Shows the controls that the program has of its own, until the window is closed.
void ShowToolkitGallery();
