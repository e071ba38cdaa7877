/*
 * Checks how a transport finds a cutter, opens it, writes jobs, reads answers and closes, against
 * played machines and a played device tree instead of real hardware. A test sets up the machine
 * first, then calls SelectDevice, Open, Write or Read, and Close in this order, and compares the
 * bytes that arrived. The later tests share a fixture that connects to a machine which is slow,
 * stops, goes away or answers. There the results tell apart a machine that is silent (Dead), a
 * connection that is lost (Failed) and a user who stops the job (Cancelled).
 */
#include "cutter/transport.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "platform/system/device_tree.h"
#include "tests/cutter/known_brand.h"
#include "tests/cutter/line_speed.h"
#include "tests/cutter/played_machine.h"

namespace {

using Kind = PlayedMachine::Kind;

// The running number makes each command differ from the others, so a lost, doubled or swapped
// piece shows when the texts are compared. Commands(2) gives "PA;PD0,100;PA;PD1,100;".
std::string Commands(int count) {
    std::string text;
    for (int i = 0; i < count; ++i) text += "PA;PD" + std::to_string(i) + ",100;";
    return text;
}

// Every line of the tree that VEXORA_DEVICE_ROOT names.
class PlayedTree {
public:
    // A vendorId of 0 stands for a port that is not on USB: its device directory exists but holds
    // no ids. The ids are written in hex without prefix or leading zeros, 0x0403 as "403".
    void AddPort(const std::string& name, int vendorId, int productId, const std::string& type) {
        const std::filesystem::path entry = root_ + "/sys/class/tty/" + name;
        std::filesystem::create_directories(entry / "device");
        if (vendorId != 0) {
            std::ofstream(entry / "device/idVendor") << std::hex << vendorId << "\n";
            std::ofstream(entry / "device/idProduct") << std::hex << productId << "\n";
        }
        std::ofstream(entry / "type") << type << "\n";
    }
    // root_ is already set here, since members are initialized before the body runs, although it
    // is declared last.
    PlayedTree() { setenv("VEXORA_DEVICE_ROOT", root_.c_str(), 1); }
    ~PlayedTree() {
        unsetenv("VEXORA_DEVICE_ROOT");
        std::filesystem::remove_all(root_);
    }

private:
    // The process id keeps test programs that run at the same time out of each other's trees.
    std::string root_ = testing::TempDir() + "tree_" + std::to_string(getpid());
};

}  // namespace

TEST(DeviceTree, ListsPortsAsTheCutterSettingsShowThem) {
    PlayedTree tree;
    tree.AddPort("ttyS0", 0, 0, "4");
    tree.AddPort("ttyS1", 0, 0, "0");
    // Not a serial port by its name, like ttyUSBx below, which has known ids but no number. Both
    // must be left out, and so must ttyS1 for its type 0.
    tree.AddPort("tty1", 0, 0, "");
    tree.AddPort("ttyUSB10", 0x1A86, 0x5523, "");
    tree.AddPort("ttyUSB2", 0x10C4, 0xEA60, "");
    tree.AddPort("ttyACM0", 0x04D8, 0x000A, "");
    tree.AddPort("ttyUSBx", 0x0403, 0x6001, "");

    std::string names;
    for (const SerialPortEntry& port : FindSerialPorts()) {
        names += SerialPortCaption({port.number, "", port.description}) + "; ";
        EXPECT_EQ(port.path, SerialPortPath(port.number));
    }
    // The ports come in the order of their numbers, not of their names: ttyUSB2 becomes COM7 and
    // ttyUSB10 COM15, both 5 higher. ttyS0 becomes COM1 and ttyACM0 COM25.
    EXPECT_EQ(names,
              "COM1 (Communications Port); COM7 (CP210x USB to UART Bridge); "
              "COM15 (USB-SERIAL CH340); COM25 (USB Serial Device); ");

    // Each of them can be chosen.
    EXPECT_EQ(CRV_FtdiDeviceIO::ListComPorts().size(), 4U);
    // Numbers out of range give an empty path, on both ends.
    EXPECT_EQ(SerialPortPath(0) + SerialPortPath(1000), "");
}

TEST(Transport, EachBrandFindsItsMachinesAndNoOthers) {
    struct Case {
        const char* brand;
        int model;
        Kind kind;
        int vendorId;
        int productId;
        bool found;
    };
    // Model matters as well as brand: uscutter takes the printer 0x7447, 0x5419 as model 3 but not
    // as model 0, and model 3 can also be found on a serial port.
    const Case cases[] = {
        {"blackcat", 0, Kind::SerialPort, 0x1A86, 0x5523, true},
        {"blackcat", 0, Kind::SerialPort, 0x10C4, 0xEA60, false},
        {"blackcat", 0, Kind::Printer, 0x0403, 0x6001, false},
        {"pazzles", 0, Kind::SerialPort, 0x0403, 0x6001, true},
        {"pazzles", 0, Kind::SerialPort, 0x1A86, 0x5523, false},
        {"ramtin", 0, Kind::SerialPort, 0x7447, 0x5419, true},
        {"uscutter", 6, Kind::UsbSerial, 0x04D8, 0x000A, true},
        {"uscutter", 6, Kind::SerialPort, 0x0403, 0x6001, false},
        {"uscutter", 3, Kind::Printer, 0x7447, 0x5419, true},
        {"uscutter", 3, Kind::SerialPort, 0x0403, 0x6001, true},
        {"uscutter", 7, Kind::Printer, 0x0F0B, 0x0030, true},
        {"uscutter", 0, Kind::Printer, 0x7447, 0x5419, false},
        {"vinylexpress", 2, Kind::Printer, 0x0B4D, 0x1113, true},
        {"vinylexpress", 2, Kind::SerialPort, 0x0403, 0x6001, false},
        {"vinylexpress", 1, Kind::SerialPort, 0x0403, 0x6001, true},
        {"bosskut", 0, Kind::Printer, 0x4348, 0x5584, true},
        {"Roland", 0, Kind::Printer, 0x0B75, 0x017D, true},
        {"gcc", 0, Kind::Printer, 0x0F0B, 0x002F, true},
        {"gcc", 0, Kind::SerialPort, 0x0403, 0x6001, true},
    };
    for (const Case& test : cases) {
        PlayedMachine machine(
            {.kind = test.kind, .vendorId = test.vendorId, .productId = test.productId});
        CRV_VexoUsb_Base transport(BrandOf(test.brand).connection);
        // An empty port asks for a search. Brands occur several times, so a failure names the
        // index of the case instead.
        EXPECT_EQ(transport.SelectDevice({}, test.model), test.found) << &test - cases;
        EXPECT_EQ(transport.Open({}), test.found) << &test - cases;
        if (!test.found) continue;
        EXPECT_EQ(transport.Write("PU;"), StreamResult::Done);
        EXPECT_EQ(transport.Close(), StreamResult::Done);
        EXPECT_EQ(machine.Received(), "PU;") << &test - cases;
    }
}

TEST(Transport, AChosenPortIsTakenWithoutASearch) {
    // No search would look for these ids, so the port can only be opened because it was chosen by
    // number.
    PlayedMachine machine({.kind = Kind::SerialPort, .vendorId = 0x9999, .productId = 1});
    CRV_VexoUsb_Base transport(BrandOf("blackcat").connection);
    // Choosing does not look whether anything is there. Port 4 is accepted, and only Open finds it
    // missing, while the machine is at port 5.
    EXPECT_TRUE(transport.SelectDevice({4, "", ""}));
    EXPECT_FALSE(transport.Open({}));
    EXPECT_TRUE(transport.SelectDevice({5, "", ""}));
    EXPECT_TRUE(transport.Open({}));

    // The first transport still holds the port here, which is what makes the second one fail with
    // Busy.
    CRV_VexoUsb_Base second(BrandOf("blackcat").connection);
    EXPECT_TRUE(second.SelectDevice({5, "", ""}));
    EXPECT_FALSE(second.Open({})) << "two jobs on one machine";
    EXPECT_EQ(second.GetRefusal(), DeviceRefusal::Busy);
}

TEST(Transport, AMachineThatTheUserMayNotOpenIsToldFromAMissingOne) {
    PlayedMachine machine;
    const std::string path = machine.Root() + "/dev/usb/lp0";
    // The device of the played machine gives way to a file without any permissions, so that it
    // exists but can't be opened.
    std::filesystem::remove(path);
    std::ofstream(path) << "";
    std::filesystem::permissions(path, std::filesystem::perms::none);
    CRV_VexoUsb_Base transport(BrandOf("gcc").connection);
    ASSERT_TRUE(transport.SelectDevice({}));
    // The superuser may open everything.
    const uid_t user = geteuid();
    constexpr uid_t kNobody = 65534;
    // An ordinary user is restricted already and stays as he is. Only the superuser, whom
    // permissions don't stop, changes to another user for the one call of Open.
    const bool restricted = user != 0 || seteuid(kNobody) == 0;
    const bool opened = transport.Open({});
    // The user is restored before any result is checked, so that a failed check can't leave the
    // rest of the tests running as nobody. For an ordinary user this call changes nothing.
    ASSERT_TRUE(restricted && seteuid(user) == 0);
    EXPECT_FALSE(opened);
    EXPECT_EQ(transport.GetRefusal(), DeviceRefusal::NotAllowed);
    std::filesystem::remove(path);
    EXPECT_FALSE(transport.Open({}));
    // The refusal of the earlier attempt must not linger: a missing device gives None, not
    // NotAllowed.
    EXPECT_EQ(transport.GetRefusal(), DeviceRefusal::None);
}

TEST(Transport, EachSpeedThatTheSettingsOfferIsSet) {
    PlayedMachine machine({.kind = Kind::SerialPort, .vendorId = 0x0403, .productId = 0x6001});
    // 14400 and 28800 have no constant of their own in termios on Linux, so they have to be set in
    // another way than the rest. The speed is read back from the line itself, not from the
    // transport.
    for (const unsigned speed : {9600U, 14400U, 19200U, 28800U, 38400U, 57600U}) {
        CRV_VexoUsb_Base transport(BrandOf("gcc").connection);
        ASSERT_TRUE(transport.SelectDevice({}));
        ASSERT_TRUE(transport.Open({.baudRate = speed})) << speed;
        EXPECT_EQ(ReadLineSpeed(machine.GetLine()), speed);
    }
}

TEST(Transport, CutsIntoAPlainFile) {
    PlayedMachine machine;
    const std::string path = machine.Root() + "/dev/usb/lp0";
    std::filesystem::remove(path);
    // The text that is already there shows whether opening empties the file: "IN;" has to stay in
    // front of what is written.
    std::ofstream(path) << "IN;";
    CRV_VexoUsb_Base transport(BrandOf("gcc").connection);
    ASSERT_TRUE(transport.SelectDevice({}));
    ASSERT_TRUE(transport.Open({}));
    EXPECT_EQ(transport.Write("PU;"), StreamResult::Done);
    std::uint8_t answer[4];
    std::size_t read = 0;
    // The end of a file counts as a machine that doesn't answer, not as a broken connection.
    EXPECT_EQ(transport.Read(answer, read, std::chrono::milliseconds(30)), StreamResult::Dead);
    EXPECT_EQ(transport.Close(), StreamResult::Done);
    std::string text;
    std::ifstream(path) >> text;
    EXPECT_EQ(text, "IN;PU;");
}

namespace {

class MachineTrouble : public testing::Test {
protected:
    // Replaces the transport of an earlier call, so a test can connect several times. The flag is
    // handed over as a pointer, hence cancelled_ is declared before transport_ and outlives it.
    void Connect(Clock& clock) {
        transport_ = std::make_unique<CRV_VexoUsb_Base>(BrandOf("gcc").connection, clock);
        transport_->SetCancelFlag(&cancelled_);
        ASSERT_TRUE(transport_->SelectDevice({}));
        ASSERT_TRUE(transport_->Open({}));
    }

    std::atomic<bool> cancelled_ = false;
    std::unique_ptr<CRV_VexoUsb_Base> transport_;
    // Nearly 289,000 bytes, so that a machine which stops after 1000 leaves most of the job unsent
    // and Write has to wait.
    const std::string job_ = Commands(20'000);
};

}  // namespace

TEST_F(MachineTrouble, ASlowMachineGetsEveryByteOnce) {
    PlayedMachine machine({.pausePerByte = std::chrono::microseconds(1)});
    Connect(SystemClock());
    const std::string job = job_.substr(0, 12'000);
    EXPECT_EQ(transport_->Write(job), StreamResult::Done);
    // Bytes can still be on their way when Close returns, so the text is compared only after the
    // full count has arrived.
    EXPECT_EQ(transport_->Close(), StreamResult::Done);
    while (machine.ReceivedCount() < job.size()) std::this_thread::yield();
    EXPECT_EQ(machine.Received(), job);
}

TEST_F(MachineTrouble, AMachineThatStopsIsGivenUpAfterTwoMinutesAndSoonerWithoutCancel) {
    for (const bool cancels : {true, false}) {
        PlayedMachine machine({.stopsReadingAfter = 1000});
        PlayedClock clock(std::chrono::microseconds(300));
        Connect(clock);
        // Without a flag nobody can end the wait by hand, so the transport has to give up much
        // earlier, after 10 to 30 seconds instead of 120 to 180.
        if (!cancels) transport_->SetCancelFlag(nullptr);
        const std::chrono::seconds least(cancels ? 120 : 10), most(cancels ? 180 : 30);
        std::size_t written = 0;
        EXPECT_EQ(transport_->Write(job_, &written), StreamResult::Dead);
        EXPECT_LT(written, job_.size());
        EXPECT_GE(clock.Elapsed(), least);
        EXPECT_LT(clock.Elapsed(), most);
        // Once the machine was given up, further writes fail at once instead of waiting all over
        // again.
        EXPECT_EQ(transport_->Write("PU;"), StreamResult::Failed);
        transport_->Close();
        EXPECT_LT(clock.Elapsed(), most) << "closing waits no second time";
    }
}

TEST_F(MachineTrouble, APulledPlugIsNoticed) {
    PlayedMachine machine({.closesAfter = 1000});
    Connect(SystemClock());
    EXPECT_EQ(transport_->Write(job_), StreamResult::Failed);
    std::uint8_t answer[4];
    std::size_t read = 0;
    // A lost connection is reported as Failed, not as Dead after the five seconds.
    EXPECT_EQ(transport_->Read(answer, read, std::chrono::seconds(5)), StreamResult::Failed);
    EXPECT_NE(transport_->Close(), StreamResult::Done);
}

TEST_F(MachineTrouble, CancelStopsBetweenBytesAndTheRestCanFollow) {
    PlayedMachine machine({.stopsReadingAfter = 1000});
    Connect(SystemClock());
    // The flag is set from a second thread because Write does not return while the machine takes
    // nothing.
    std::thread user([this] {
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
        cancelled_ = true;
    });
    std::size_t written = 0;
    EXPECT_EQ(transport_->Write(job_, &written), StreamResult::Cancelled);
    // Joined before the first ASSERT that could leave the test, since destroying a thread that is
    // still joinable ends the program.
    user.join();
    ASSERT_LT(written, job_.size());
    // As long as the flag is set, nothing more goes out. The comparison below would show the x.
    EXPECT_EQ(transport_->Write("x"), StreamResult::Cancelled);

    machine.ReadOn();
    // Finishes the command in which the job was cut off. If "PA;PD0," was written (7 bytes), the
    // next semicolon is at 10, end is 11, and "100;" follows before "PU;".
    const std::size_t end = job_.find(';', written) + 1;
    EXPECT_EQ(transport_->WriteAfterCancel(job_.substr(written, end - written) + "PU;"),
              StreamResult::Done);
    EXPECT_EQ(transport_->Close(), StreamResult::Done);
    EXPECT_EQ(machine.Received(), job_.substr(0, end) + "PU;");

    // The flag belongs to the fixture and has to be cleared by hand, or the new connection would
    // be cancelled from the start.
    cancelled_ = false;
    machine.Clear();
    Connect(SystemClock());
    EXPECT_EQ(transport_->Write("IN;"), StreamResult::Done);
    EXPECT_EQ(machine.Received(), "IN;");
}

TEST_F(MachineTrouble, AnswersAreReadWholeAndAwaitedOnlySoLong) {
    // The machine is given all that it received so far and answers only when this ends with the
    // question, so the first Read finds nothing.
    PlayedMachine machine({.answer = [](const std::string& received) {
        return received.ends_with("OA;") ? std::string("!1:23,45;") : std::string();
    }});
    PlayedClock clock(std::chrono::milliseconds(4));
    Connect(clock);
    std::uint8_t answer[64];
    std::size_t read = 0;
    EXPECT_EQ(transport_->Read(answer, read, std::chrono::seconds(5)), StreamResult::Dead);
    EXPECT_GE(clock.Elapsed(), std::chrono::seconds(5));
    EXPECT_LT(clock.Elapsed(), std::chrono::seconds(6));
    EXPECT_EQ(transport_->Write("OA;"), StreamResult::Done);
    // The answer has 9 bytes and the buffer 64: Read returns when the answer is whole and does not
    // wait for a full buffer.
    EXPECT_EQ(transport_->Read(answer, read, std::chrono::seconds(60)), StreamResult::Done);
    EXPECT_EQ(std::string(answer, answer + read), "!1:23,45;");
    cancelled_ = true;
    // An hour is allowed, but the flag ends the wait.
    EXPECT_EQ(transport_->Read(answer, read, std::chrono::hours(1)), StreamResult::Cancelled);
}
