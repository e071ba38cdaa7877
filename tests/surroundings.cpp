#include <cstdlib>

namespace {

// Before anything asks for a font, or for the desktop's other programs.
[[maybe_unused]] const int fonts = setenv("FONTCONFIG_FILE", TEST_FONTS, 1);
[[maybe_unused]] const int programs = setenv("DBUS_SESSION_BUS_ADDRESS", "disabled:", 1);

}  // namespace

#ifdef __SANITIZE_ADDRESS__
extern "C" const char* __asan_default_options();
extern "C" const char* __lsan_default_suppressions();

// The sanitizer guesses where a library keeps the variables of a thread, and may crash on it.
extern "C" const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}

// What the font library keeps until the end isn't ours to free.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\n";
}
#endif
