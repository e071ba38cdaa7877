#pragma once

#include <array>

#include "toolkit/drawing/resource_icon.h"
#include "toolkit/drawing/self_drawn_control.h"

enum class JogDirection { None, Up, Down, Right, Left };

// What hears the pad.
class JogTarget {
public:
    virtual ~JogTarget() = default;
    // A smaller or larger step, from 0 to 3; a key that stays pressed asks again and again.
    virtual void Jog(JogDirection direction, int step) = 0;
    // The mouse button or the key is up, or can't be waited for any longer.
    virtual void StopJog() = 0;
    // The head stands where the user wants it.
    virtual void TakePlace() = 0;
};

// The round pad by which the user moves the head of a machine: four arrows around a middle.
class CRV_VexoControlBladeMover : public SelfDrawnControl {
public:
    // What is brought to its place; without anything the middle does nothing.
    enum class Centre { Plain, Blade, Laser };

    explicit CRV_VexoControlBladeMover(JogTarget& target);

    void SetCentre(Centre centre);
    void SetEnabled(bool enabled);

protected:
    void Paint(CRV_DrawSurface& picture) override;
    void OnPress(const MouseAt& mouse) override;
    // Nobody means to take two places at once.
    void OnDoubleClick(const MouseAt& mouse) override {
        if (!IsOnCentre(mouse)) OnPress(mouse);
    }
    void OnRelease(const MouseAt&) override { EndPress(); }
    void OnMouseLost() override { EndPress(); }
    void OnKey(int key) override;
    void OnKeyReleased(int) override { EndPress(); }
    void OnFocus(bool gained) override {
        if (!gained) EndPress();
    }

private:
    [[nodiscard]] bool IsInside(ResourceIcon& button, const MouseAt& mouse) const;
    [[nodiscard]] bool IsOnCentre(const MouseAt& mouse);
    void Press(JogDirection direction, bool shift, bool control);
    void EndPress();

    JogTarget& target_;
    Centre centre_ = Centre::Plain;
    bool enabled_ = true;
    JogDirection pressed_ = JogDirection::None;
    bool centre_pressed_ = false;
    std::array<ResourceIcon, 3> pads_;
    std::array<ResourceIcon, 3> centres_;
    std::array<ResourceIcon, 5> arrows_;
};
