#include "foundation/url_request.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "foundation/update_check.h"

namespace {

// A web server that gives one answer to whoever asks, and keeps what it was asked.
class OneAnswerServer {
public:
    explicit OneAnswerServer(std::string answer) : answer_(std::move(answer)) {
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
    std::string url_;
    std::string asked_;
    std::thread thread_;
    int listener_ = -1;
};

std::string Answer(const std::string& body, const std::string& status = "200 OK") {
    return "HTTP/1.1 " + status +
           "\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
           body;
}

}  // namespace

TEST(UrlRequest, GetsAWholeFileOrNothing) {
    const std::string body(2'500'000, 'z');
    CRV_UrlRequest request;
    OneAnswerServer whole(Answer(body));
    request.url = whole.Url() + "/file";
    EXPECT_TRUE(UrlRequestRun(request));
    EXPECT_EQ(request.reply, body);
    request.largestReply = body.size() - 1;
    EXPECT_FALSE(UrlRequestRun(request));
    request.largestReply = body.size();

    for (const std::string& answer : {Answer(body).substr(0, 1'000'000), Answer("x", "404 No"),
                                      std::string("nonsense"), std::string()}) {
        OneAnswerServer bad(answer);
        request.url = bad.Url();
        EXPECT_FALSE(UrlRequestRun(request));
        EXPECT_EQ(request.reply, "");
    }
    request.url = "file:///etc/hostname";
    EXPECT_FALSE(UrlRequestRun(request));
}

TEST(UrlRequest, PostSendsBodyAndHeadersButNoSmuggledOnes) {
    OneAnswerServer server(Answer("done"));
    CRV_UrlRequest request;
    request.url = server.Url() + "/order?x=1";
    request.method = UrlMethod::Post;
    request.headers = {{"Content-Type", "text/xml"}, {"X-Empty", ""}};
    request.body = std::string("a\0b", 3);
    EXPECT_TRUE(UrlRequestRun(request));
    request.headers.emplace_back("X-Name", "a\r\nX-Evil: 1");
    EXPECT_FALSE(UrlRequestRun(request));

    const std::string& asked = server.Asked();
    EXPECT_TRUE(asked.starts_with("POST /order?x=1 HTTP/1.1\r\n"));
    EXPECT_NE(asked.find("User-Agent: InetURL/1.0\r\n"), std::string::npos);
    EXPECT_NE(asked.find("Content-Type: text/xml\r\n"), std::string::npos);
    EXPECT_TRUE(asked.ends_with(std::string("\r\n\r\na\0b", 7)));
    EXPECT_EQ(asked.find("Evil"), std::string::npos);
}

TEST(UpdateCheck, OffersOnlyNewerMinorVersions) {
    struct Case {
        std::string reply;
        bool answered;
        bool available;
    };
    const Case cases[] = {
        {"3.45", true, true},     {" 3.45\r\n", true, true},
        {"3.44", true, false},    {"4.99", true, false},
        {"3", false, false},      {"", false, false},
        {"3.", false, false},     {"<html>3.45</html>", false, false},
        {"3.99 x", false, false}, {"-3.45", false, false},
    };
    for (const Case& test : cases) {
        OneAnswerServer server(Answer(test.reply));
        CRV_UpdateCheck check;
        EXPECT_EQ(UpdateCheckQuery(check, server.Url() + "/"), test.answered) << test.reply;
        EXPECT_EQ(check.IsUpdateAvailable(), test.available) << test.reply;
        EXPECT_NE(server.Asked().find("GET /swupdate/swvers.php?pcd=8660 "), std::string::npos);
    }
    CRV_UpdateCheck check;
    EXPECT_TRUE(UpdateCheckQuery(check, ""));
    EXPECT_FALSE(check.IsUpdateAvailable());
}
