#pragma once

#include <gtest/gtest.h>
#include <sys/prctl.h>
#include <unistd.h>

#include <QProcess>
#include <csignal>

// A screen of the test's own, for what Qt's screen in memory doesn't show.
class OwnScreen {
public:
    // Before the first window.
    void Start(const QString& size = "1280x1024") {
        // Also when the test is stopped.
        screen_.setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGTERM); });
        // Servers that look for a free number at the same time may find the same one.
        const QString display = ":" + QString::number(1000 + getpid());
        screen_.start("Xvfb",
                      {display, "-displayfd", "1", "-noreset", "-screen", "0", size + "x24"});
        ASSERT_TRUE(screen_.waitForReadyRead(100'000)) << screen_.errorString().toStdString();
        qputenv("DISPLAY", display.toUtf8());
        qputenv("QT_QPA_PLATFORM", "xcb");
    }
    void End() {
        screen_.terminate();
        screen_.waitForFinished();
    }

    // Presses keys and buttons there, and finds windows.
    static QString RunTool(const QStringList& words) {
        QProcess tool;
        tool.start("xdotool", words);
        tool.waitForFinished(-1);
        return tool.readAllStandardOutput().trimmed();
    }

private:
    QProcess screen_;
};
