/*
 * Opens a shared library at run time and finds its symbols; once one is loaded, later names are
 * ignored.
 */
#include "platform/system/shared_library.h"

#include <dlfcn.h>

bool SharedLibrary::Load(const std::string& name) {
    if (handle_ == nullptr) handle_ = dlopen(name.c_str(), RTLD_NOW | RTLD_LOCAL);
    return handle_ != nullptr;
}

void* SharedLibrary::Find(const char* name) const {
    return handle_ != nullptr ? dlsym(handle_, name) : nullptr;
}
