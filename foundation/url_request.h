#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

enum class UrlMethod { Get = 0, Post = 1 };

// One request to a web server, and what it answered. Addresses with https are asked over a
// connection whose certificate is checked.
struct CRV_UrlRequest {
    std::string url;
    UrlMethod method = UrlMethod::Get;
    std::vector<std::pair<std::string, std::string>> headers;  // sent with a POST
    std::string body;                                          // of a POST
    std::size_t largestReply = std::size_t{256} << 20;
    // Told now and then how many bytes have come, and of how many (0 while that isn't known). False
    // ends the request.
    std::function<bool(std::size_t received, std::size_t total)> progress = {};

    std::string reply;
    long status = 0;  // 0 when no server answered
};

// True when the whole answer has come, with status 200. After a failure the reply is empty.
[[nodiscard]] bool UrlRequestRun(CRV_UrlRequest& request);
[[nodiscard]] bool UrlRequestGet(CRV_UrlRequest& request);
[[nodiscard]] bool UrlRequestPost(CRV_UrlRequest& request);

// Whether a network is up and, with a page to try, whether its server can be reached at all.
[[nodiscard]] bool IsInternetConnected(const std::string& probeUrl = "");
