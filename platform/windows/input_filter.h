#pragma once

// Watches the application's events and turns those of our windows into messages.
void InstallInputFilter();
