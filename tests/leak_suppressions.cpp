#ifdef __SANITIZE_ADDRESS__
extern "C" const char* __lsan_default_suppressions();

// What the font library keeps until the end isn't ours to free.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\n";
}
#endif
