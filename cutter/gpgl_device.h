#pragma once

#include <initializer_list>
#include <string>

#include "cutter/device.h"
#include "cutter/gpgl_builder.h"

// A machine that speaks GPGL: short commands, each ended by one byte, with y before x.
class CRV_VexoDeviceGpgl : public CRV_VexoDevice {
public:
    using CRV_VexoDevice::CRV_VexoDevice;

protected:
    CRV_VexoCommandBuilderBase& GetBuilder() override { return builder_; }
    void SendJob() override;

    // What comes before the first path and after the last one.
    virtual void AppendHeader();
    virtual void AppendTrailer();
    virtual void AppendMove(int x, int y);
    virtual void AppendDraw(int x, int y);
    // Looks for the marks of a printed page, where the machine does so with each job.
    [[nodiscard]] virtual bool FindMarks() { return true; }

    // The rectangle of the printed marks as the machine sees it: its lowest corner, and its size.
    struct MarkArea {
        int x = 0, y = 0;
        int width = 0, height = 0;
    };
    [[nodiscard]] MarkArea GetMarkArea() const;

    enum class MarkAnswer { Found, NotFound, None };
    // Sends the search that waits in `text_`, and gives what the machine says to it. Some say so
    // only when they are asked how they do.
    [[nodiscard]] MarkAnswer SendMarkSearch(bool asks);

    static constexpr int kLeastMarkArea = 127;
    // The byte that ends a command.
    [[nodiscard]] virtual char GetEnd() const { return '\x03'; }
    void AppendCommand(std::string_view command);
    void AppendCommands(std::initializer_list<std::string_view> commands);
    void AppendPair(std::string_view command, int first, int second);
    void AppendTool();
    // What the marks look like.
    void AppendMarkLines();
    void FlushText();

    CRV_VexoGpglCommandBuilder builder_;
    std::string text_;   // waits to be sent
    int drawCount_ = 0;  // since the last move

private:
    [[nodiscard]] MarkAnswer ReadMarkAnswer(bool asks, Clock::Time end);
};
