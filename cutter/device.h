#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "cutter/blade_compensation.h"
#include "cutter/color_groups.h"
#include "cutter/command_builder.h"
#include "cutter/cut_mat.h"
#include "cutter/cut_path_sorter.h"
#include "cutter/transport.h"

class CRV_VexoCutter;
class CRV_VexoCutterSettings;
class CRV_VexoProgress;
struct CutPlan;

// How the last operation on a machine ended. The cut dialogs have a message for each.
enum class CutError : std::int32_t {
    None = 0,
    NothingGiven = 1,  // the job lacks something
    MachineNotFound = 2,
    MatNotLoaded = 3,
    General = 4,
    Cancelled = 5,
    DriverMissing = 10,
    Communication = 12,
    PaperJam = 13,
    NoPaper = 14,
    PaperUsedUp = 15,
    TrolleyHitWall = 16,
    NoCutter = 17,          // the user has chosen none
    ConnectionFailed = 18,  // the machine isn't there, or can't be opened
    NoRegMarks = 19,
    Unknown = 20,
    NothingToCut = 21,
    NothingToDraw = 22,
    NothingToCutOrDraw = 23,
    TooLarge = 24,
    NotAllowed = 25,  // the machine is there, but this user may not open it
    Busy = 26,        // another program uses it
};

// Texts of the progress dialog.
enum class ProgressText : int {
    Initializing = 157,
    Cutting = 160,
    CheckingFirmware = 196,
    FirmwareCheck = 380,
    FeedingPaper = 381,
    SendingData = 404,
    SearchingMarks = 671,
    EndingOldSearch = 672,
};

// A cutting machine for the length of one job, or of one print-and-cut run: finds it, tells it in
// its own language what to do, and keeps what became of it. Places are steps of the machine.
//
// One thread at a time uses it. A kind of machine names its command builder, and sends what that
// has made.
class CRV_VexoDevice {
public:
    explicit CRV_VexoDevice(CRV_VexoCutter* cutter, Clock& clock = SystemClock());
    CRV_VexoDevice(const CRV_VexoDevice&) = delete;
    CRV_VexoDevice& operator=(const CRV_VexoDevice&) = delete;
    virtual ~CRV_VexoDevice() = default;

    CRV_VexoCutter* const cutter;  // that it was made for
    CRV_VexoProgress* progress = nullptr;
    CutMat mat;                           // of the present job
    std::int32_t crossX = 0, crossY = 0;  // the last calibration cross
    std::int32_t crossOffsetX = 0, crossOffsetY = 0;
    std::int32_t originOffsetX = 0, originOffsetY = 0;  // added to every place that is sent
    std::int32_t headX = 0, headY = 0;                  // before that offset
    std::int32_t speed = 1, force = 1;
    CutError errorCode = CutError::None;
    bool connected = false;

    [[nodiscard]] virtual bool IsAvailable() const { return true; }
    // Finds and opens the machine; true at once when that is done.
    [[nodiscard]] virtual bool Connect(const CutMat& jobMat, CRV_VexoProgress* jobProgress);
    // Ends when all that was sent has gone out. May be called at any time, and again.
    virtual void Close();

    // Cuts what the user has chosen of the plan. True also when the user stopped it; otherwise
    // `errorCode` tells what went wrong.
    [[nodiscard]] virtual bool CutPass(const CutPlan& plan, const CutMat& jobMat,
                                       CRV_VexoProgress* jobProgress);
    // Moves the head a little, so that the user sees that the machine is there.
    [[nodiscard]] virtual bool TestConnection(CRV_VexoProgress* jobProgress);
    // Cuts a small cross by which the pointer of the machine is set. The machine is connected.
    [[nodiscard]] virtual bool CutCalibrationCross(CRV_VexoProgress*) { return false; }
    // Keeps some machines listening while a dialog waits for the user.
    virtual void SendTerminator() {}

    // The way through the paths.
    [[nodiscard]] virtual SweepDirection GetSweep(bool upright) const;
    // What is cut in one go; all of it comes before anything of the next.
    [[nodiscard]] virtual std::vector<CutObjectList> GetRounds(const CutPlan& plan) const;

protected:
    [[nodiscard]] CRV_VexoUsb_Base& GetTransport() { return transport_; }
    [[nodiscard]] const CRV_VexoUsb_Base& GetTransport() const { return transport_; }
    // Where the commands of the pass are gathered.
    [[nodiscard]] virtual CRV_VexoCommandBuilderBase& GetBuilder() = 0;
    // Puts the ordered paths of the plan into the builder, and places the job on the machine.
    virtual void BuildCommands(const CutPlan& plan);
    // In the origin mode the job starts at the corner of the machine, wherever it lies on the mat.
    virtual void AdjustOrigin(const CutPlan& plan);
    // Sends the whole job, with what comes before and after it; stops between two commands when the
    // user has pressed Cancel, and when something went wrong.
    virtual void SendJob() = 0;
    // To one side and back, pen up.
    virtual void SendTestMove() {}

    [[nodiscard]] const CRV_VexoCutterSettings& GetSettings() const;
    [[nodiscard]] BladeCompensation GetCompensation() const;
    [[nodiscard]] virtual CRV_SerialParams GetLine() const;
    // For a machine that wants a new connection, or a line of another speed, during the job.
    [[nodiscard]] bool Reopen();
    [[nodiscard]] bool IsCancelled() const;
    // No use in going on: cancelled, or the machine is gone.
    [[nodiscard]] bool IsStopped() const { return errorCode != CutError::None || IsCancelled(); }
    // Sends all of it even when the user presses Cancel meanwhile, so that no command is cut short.
    // When the machine doesn't take it, `errorCode` is set, and nothing more goes out.
    void Send(std::string_view text);
    // The next byte that the machine answers; nothing when none has come by then, or when it is of
    // no use to wait any longer.
    [[nodiscard]] std::optional<char> ReadByte(Clock::Time end);
    [[nodiscard]] Clock::Time In(Clock::Duration duration) {
        return GetTransport().GetClock().Now() + duration;
    }
    // So many bytes, or fewer when no more come. Goes on when the user has cancelled.
    [[nodiscard]] std::string ReadAnswer(std::size_t size, Clock::Duration limit);
    // What came too late is no answer to the next command.
    void DiscardAnswers();
    // Comes back when the user goes on, or stops the job.
    void WaitWhilePaused();
    void Wait(Clock::Duration duration) { GetTransport().GetClock().Sleep(duration); }

    // In between the user can follow the work, and stop it.
    void BeginProgress(CRV_VexoProgress* jobProgress);
    void EndProgress();
    void ShowText(ProgressText text) const;

    // Lets the machine search for the marks of a printed page. `read` waits for its answer until
    // the time that it gets; it is false when none has come, and so is this. A search that the user
    // has cancelled, maybe in an earlier job, is answered all the same: that is awaited first.
    [[nodiscard]] bool SearchMarks(std::string_view command,
                                   const std::function<bool(Clock::Time)>& read);

private:
    void TakeSpeedAndForce();
    // Both are done at once when the machine is connected already.
    [[nodiscard]] bool FindMachine();
    [[nodiscard]] bool OpenTransport();

    CRV_VexoUsb_Base transport_;
};
