#include "foundation/update_check.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <string_view>
#include <tuple>
#include <utility>

#include "foundation/url_request.h"

namespace {

constexpr int kProductCode = 8660;

std::optional<int> TakeNumber(std::string_view& text) {
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || number < 0) return std::nullopt;
    text.remove_prefix(static_cast<std::size_t>(end - text.data()));
    return number;
}

// "3.45", with white space around it or further parts behind it.
std::optional<std::pair<int, int>> ParseVersion(std::string_view text) {
    constexpr std::string_view kSpace = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(kSpace), text.size()));
    const std::optional<int> major = TakeNumber(text);
    if (!major || !text.starts_with('.')) return std::nullopt;
    text.remove_prefix(1);
    const std::optional<int> minor = TakeNumber(text);
    if (!minor || text.find_first_not_of("0123456789. \t\r\n") != std::string_view::npos) {
        return std::nullopt;
    }
    return std::pair(*major, *minor);
}

}  // namespace

bool UpdateCheckQuery(CRV_UpdateCheck& check, const std::string& server) {
    check = {};
    if (server.empty()) {
        check.latestMajor = check.builtInMajor;
        check.latestMinor = check.builtInMinor;
        return true;
    }
    if (!IsInternetConnected(server)) return false;

    const std::string_view base(server.data(), server.size() - (server.ends_with('/') ? 1 : 0));
    check.queryUrl = std::string(base) + "/swupdate/swvers.php?pcd=" + std::to_string(kProductCode);
    CRV_UrlRequest request;
    request.url = check.queryUrl;
    request.largestReply = 1024;
    if (!UrlRequestGet(request)) return false;

    const std::optional<std::pair<int, int>> version = ParseVersion(request.reply);
    if (!version) return false;
    std::tie(check.latestMajor, check.latestMinor) = *version;
    return true;
}
