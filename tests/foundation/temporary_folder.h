#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

// An empty folder for one test, which also stands for the user's folders.
class WithTemporaryFolder : public testing::Test {
protected:
    void SetUp() override {
        std::string pattern = testing::TempDir() + "vexora-test-XXXXXX";
        folder_ = mkdtemp(pattern.data());
        for (const char* name : {"HOME", "XDG_CACHE_HOME", "XDG_DATA_HOME", "XDG_CONFIG_HOME"}) {
            setenv(name, folder_.c_str(), 1);
        }
    }
    void TearDown() override { std::filesystem::remove_all(folder_); }

    [[nodiscard]] std::string In(const std::string& name) const { return folder_ + "/" + name; }

    std::string folder_;
};
