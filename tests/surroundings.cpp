#include <cstdlib>

namespace {

// Before anything asks for a font.
[[maybe_unused]] const int fonts = setenv("FONTCONFIG_FILE", TEST_FONTS, 1);

}  // namespace

#ifdef __SANITIZE_ADDRESS__
extern "C" const char* __lsan_default_suppressions();

// What the font library keeps until the end isn't ours to free.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\n";
}
#endif
