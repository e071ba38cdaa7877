#pragma once

#include "tests/workspace/open_workspace.h"
#include "workspace/app_settings.h"

// Works with one of the mat's tools as a person does, on a mat of 12 x 12 inches in a window of
// 1400 x 1400 pixels. Places are inches.
template <class Tool>
class Hand {
public:
    explicit Hand(CRV_VexoWorkspaceUI& owner) : drag(owner), tool(owner, drag), workspace(owner) {
        workspace.mat_view.SetWindowSize(1400, 1400);
        tool.Start();
    }

    MatToolAnswer Press(double x, double y, bool shift = false) {
        Move(x, y, shift);
        return tool.Press(At(x, y, shift));
    }
    MatToolAnswer Move(double x, double y, bool shift = false) {
        return tool.Move(At(x, y, shift));
    }
    MatToolAnswer Release(double x, double y, bool shift = false) {
        MatToolAnswer answer = tool.Release(At(x, y, shift));
        MatDragEnd(drag);
        return answer;
    }
    void Click(double x, double y, bool shift = false) {
        Press(x, y, shift);
        Release(x, y, shift);
    }
    void Drag(double x, double y, double to_x, double to_y, bool shift = false) {
        Press(x, y, shift);
        Move((x + to_x) / 2, (y + to_y) / 2, shift);
        Move(to_x, to_y, shift);
        Release(to_x, to_y, shift);
    }

    MatDragState drag;
    Tool tool;

private:
    [[nodiscard]] MatMouse At(double x, double y, bool shift) const {
        return {workspace.mat_view.ToWindow(x, y), shift, false};
    }

    CRV_VexoWorkspaceUI& workspace;
};

// The user's preferences as they are after the installation, for the length of a test.
class DefaultPreferences {
public:
    DefaultPreferences() : before_(AppSettings) { AppSettingsResetDefaults(AppSettings); }
    ~DefaultPreferences() { AppSettings = before_; }

private:
    CRV_AppSettings before_;
};
