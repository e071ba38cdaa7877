#pragma once

#include <functional>
#include <string>

#include "platform/controls/controls.h"
#include "platform/drawing/icon.h"
#include "toolkit/controls/control.h"
#include "toolkit/drawing/gdi_canvas.h"

struct ListViewColumn {
    int width = 0;  // 0 for the last one, which fills the list
    int format = LVCFMT_LEFT;
    std::string text;
    int text_id = 0;  // of the title where `text` is empty
};

// Marks beside LVIF_TEXT, LVIF_IMAGE, LVIF_PARAM and LVIF_STATE.
inline constexpr UINT LVIF_CHECKBOX = 0x10000;
inline constexpr UINT LVIF_REDRAW = 0x20000;

// What is written to or read from a row; the mask says which members count.
struct ListViewItem {
    UINT mask = LVIF_TEXT;
    int item = 0;      // the row
    int sub_item = 0;  // the column of text and image
    std::string text;
    int image = 0;
    LPARAM parameter = 0;
    UINT state = 0;
    UINT state_mask = 0;
    bool checked = false;
};

// A table of a dialog, whose rows can have check boxes.
class CRV_ControlListView : public CRV_Control {
public:
    ~CRV_ControlListView() override;

    // Answers the column's place, -1 on failure.
    int InsertColumn(const ListViewColumn& column, int position);
    // Answers the row, -1 on failure.
    int InsertItem(const ListViewItem& item);
    bool SetItem(const ListViewItem& item);
    bool GetItem(ListViewItem& item) const;
    [[nodiscard]] int GetItemCount() const;
    [[nodiscard]] int GetColumnCount() const { return column_count_; }
    // -1 when no row is marked.
    [[nodiscard]] int GetFirstSelected() const;
    virtual bool ClearItems();
    // The list view owns the pictures from then on.
    void SetImageList(HIMAGELIST images);
    // So many square pictures, which the function draws.
    void SetPictures(int count, int size,
                     const std::function<void(CRV_GdiCanvas& canvas, int index)>& draw);

    // The list draws the cells of this column by its DrawCell.
    void DrawColumn(int column) { drawn_column_ = column; }

    // Also tells of rows that are marked or checked by the program.
    void HandleNotice(const ControlNotice& notice) override;

protected:
    bool OnAttached() override;
    virtual void DrawCell(HDC /*dc*/, const RECT& /*cell*/, int /*row*/) {}

private:
    [[nodiscard]] LRESULT AnswerDrawing(const NMLVCUSTOMDRAW& request);

    int drawn_column_ = -1;
    HIMAGELIST images_ = nullptr;
    int column_count_ = 0;
};
