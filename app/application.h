#pragma once

#include <string>
#include <vector>

// The running program from its first line to its last: prepares the window system, opens the main
// window, hands it the command line, and keeps the preferences at the end.
class CRV_Application {
public:
    int Run(int argc, char** argv);

private:
    void Init();
    void RunWindow(const std::vector<std::string>& arguments);
    void Exit();
};

// Dispatches messages until the program is to end.
void RunMessageLoop();
