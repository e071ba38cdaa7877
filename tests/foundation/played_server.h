#pragma once

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <string>
#include <thread>

// A web server that gives one answer to whoever asks, and keeps what it was asked.
class OneAnswerServer {
public:
    // It may keep the connection for a while after its answer.
    explicit OneAnswerServer(std::string answer, std::chrono::milliseconds stays = {})
        : answer_(std::move(answer)), stays_(stays) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        listener_ = socket(AF_INET, SOCK_STREAM, 0);
        EXPECT_EQ(bind(listener_, reinterpret_cast<sockaddr*>(&address), size), 0);
        EXPECT_EQ(listen(listener_, 8), 0);
        EXPECT_EQ(getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size), 0);
        url_ = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
        thread_ = std::thread([this] { Serve(); });
    }
    ~OneAnswerServer() { Stop(); }

    void Stop() {
        if (!thread_.joinable()) return;
        shutdown(listener_, SHUT_RDWR);
        thread_.join();
        close(listener_);
    }
    [[nodiscard]] const std::string& Url() const { return url_; }
    // Everything asked; ends the server.
    [[nodiscard]] const std::string& Asked() {
        Stop();
        return asked_;
    }

private:
    void Serve() {
        for (int peer = 0; (peer = accept(listener_, nullptr, nullptr)) >= 0; close(peer)) {
            std::string request;
            char piece[4096];
            while (!IsWhole(request)) {
                const ssize_t count = recv(peer, piece, sizeof piece, 0);
                if (count <= 0) break;
                request.append(piece, static_cast<std::size_t>(count));
            }
            asked_ += request;
            (void)send(peer, answer_.data(), answer_.size(), MSG_NOSIGNAL);
            std::this_thread::sleep_for(stays_);
        }
    }
    static bool IsWhole(const std::string& request) {
        const std::size_t head = request.find("\r\n\r\n");
        if (head == std::string::npos) return false;
        const std::size_t length = request.find("Content-Length: ");
        const std::size_t body =
            length > head ? 0 : std::stoul(request.substr(length + 16, request.find('\r', length)));
        return request.size() >= head + 4 + body;
    }

    std::string answer_;
    std::chrono::milliseconds stays_;
    std::string url_;
    std::string asked_;
    std::thread thread_;
    int listener_ = -1;
};

inline std::string WebAnswer(const std::string& body, const std::string& status = "200 OK") {
    return "HTTP/1.1 " + status +
           "\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
           body;
}
