#pragma once

#include <sys/prctl.h>
#include <unistd.h>

#include <QProcess>
#include <csignal>

// An X server for one test, which Qt then shows its windows on.
class OwnScreen {
public:
    [[nodiscard]] bool Start() {
        // Also when the test is stopped.
        server_.setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGTERM); });
        // Servers that look for a free number at the same time may find the same one.
        const QString display = ":" + QString::number(1000 + getpid());
        server_.start("Xvfb", {display, "-displayfd", "1", "-noreset"});
        qputenv("DISPLAY", display.toUtf8());
        qputenv("QT_QPA_PLATFORM", "xcb");
        return server_.waitForReadyRead(100'000);
    }

    void End() {
        server_.terminate();
        server_.waitForFinished();
    }

private:
    QProcess server_;
};
