#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

// An empty folder that also stands for the user's folders, as long as it is there.
class UserFolder {
public:
    UserFolder() {
        std::string pattern = testing::TempDir() + "vexora-test-XXXXXX";
        path_ = mkdtemp(pattern.data());
        for (const char* name : {"HOME", "XDG_CACHE_HOME", "XDG_DATA_HOME", "XDG_CONFIG_HOME"}) {
            setenv(name, path_.c_str(), 1);
        }
    }
    ~UserFolder() { std::filesystem::remove_all(path_); }
    UserFolder(const UserFolder&) = delete;
    UserFolder& operator=(const UserFolder&) = delete;

    [[nodiscard]] const std::string& Path() const { return path_; }
    [[nodiscard]] std::string In(const std::string& name) const { return path_ + "/" + name; }

private:
    std::string path_;
};

// A test with such a folder.
class WithTemporaryFolder : public testing::Test {
protected:
    [[nodiscard]] std::string In(const std::string& name) const { return user_.In(name); }

    UserFolder user_;
    const std::string& folder_ = user_.Path();
};
