#pragma once

#include <string>

// A library of someone else that is only loaded when it is there. It stays loaded until the
// program ends.
class SharedLibrary {
public:
    virtual ~SharedLibrary() = default;

    [[nodiscard]] virtual bool Load(const std::string& name);
    // Null for a name that the library lacks.
    [[nodiscard]] virtual void* Find(const char* name) const;

private:
    void* handle_ = nullptr;
};
