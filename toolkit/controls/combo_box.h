#pragma once

#include <functional>
#include <string>

#include "toolkit/controls/control.h"
#include "toolkit/controls/edit_kind.h"

class CRV_GdiCanvas;

// A closed list that shows the chosen entry.
class CRV_ControlDropList : public CRV_Control {
public:
    // These two answer the new entry's place, -1 on failure.
    int AddItem(const std::string& text);
    int AddItemFromResource(int text_id);
    // Before the entry's text.
    void SetItemPicture(int index, const CRV_GdiCanvas& picture);
    void DeleteItem(int index);
    // False when the list is empty.
    bool RemoveLastItem();
    void ClearItems();

    [[nodiscard]] int GetItemCount() const;
    // -1 when none is chosen.
    [[nodiscard]] int GetSelectedItem() const;
    // -1 chooses none.
    void SelectItem(int index);

    void HandleNotice(const ControlNotice& notice) override;
};

// An open list, of which some rows always show.
class ListBox : public CRV_Control {
public:
    void AddItem(const std::string& text);
    void ClearItems();
    // -1 when none is chosen.
    [[nodiscard]] int GetSelectedItem() const;
    // -1 chooses none.
    void SelectItem(int index);

    void HandleNotice(const ControlNotice& notice) override;
};

// A list whose chosen entry can also be typed.
class CRV_ControlComboBox : public CRV_ControlDropList {
public:
    bool Create(HWND dialog, int id, const RECT& rect, const std::string& caption) override;

    // From now on the field takes only such characters, and Enter and Tab commit it.
    void SubclassEditPart(EditKind kind = EditKind::Integer);
    // Called with the field's window when its value is to be read.
    void SetCommitCallback(std::function<void(HWND)> callback);

    void HandleNotice(const ControlNotice& notice) override;
    void TellIfTyped() override;
    void DropTyped() override { SetText(told_text_); }

protected:
    bool OnAttached() override;

private:
    class EditPart : public CRV_Control {
    public:
        EditKind kind = EditKind::Unfiltered;
        std::function<void(HWND)> commit;
        HWND dialog = nullptr;
        CRV_ControlComboBox* owner = nullptr;

        void Subclass() { SubclassWindow(); }

    protected:
        LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    private:
        bool HandleKey(WPARAM key);
        [[nodiscard]] bool SwallowsCharacter(WPARAM character) const;
        void Commit();
    };

    EditPart edit_part_;
    std::string told_text_;  // what the listener knows of
};
