#include "foundation/url_request.h"

#include <curl/curl.h>

#include <algorithm>
#include <memory>

#include "platform/system/machine.h"

namespace {

constexpr const char* kAgent = "InetURL/1.0";

struct CurlCloser {
    void operator()(CURL* curl) const { curl_easy_cleanup(curl); }
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};
using Curl = std::unique_ptr<CURL, CurlCloser>;
using HeaderList = std::unique_ptr<curl_slist, CurlCloser>;

Curl OpenCurl(const std::string& url) {
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (started != CURLE_OK || url.empty()) return nullptr;
    Curl curl(curl_easy_init());
    if (!curl) return nullptr;
    curl_easy_setopt(curl.get(), CURLOPT_URL, url.c_str());
    curl_easy_setopt(curl.get(), CURLOPT_USERAGENT, kAgent);
    curl_easy_setopt(curl.get(), CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl.get(), CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl.get(), CURLOPT_CONNECTTIMEOUT, 15L);
    // A server that has fallen silent.
    curl_easy_setopt(curl.get(), CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(curl.get(), CURLOPT_LOW_SPEED_TIME, 30L);
    return curl;
}

std::size_t AppendReply(char* bytes, std::size_t size, std::size_t count, void* data) {
    CRV_UrlRequest& request = *static_cast<CRV_UrlRequest*>(data);
    const std::size_t length = size * count;
    if (length > request.largestReply - request.reply.size()) return CURL_WRITEFUNC_ERROR;
    request.reply.append(bytes, length);
    return length;
}

bool AddHeader(HeaderList& list, const std::string& line) {
    curl_slist* longer = curl_slist_append(list.get(), line.c_str());
    if (longer == nullptr) return false;
    (void)list.release();
    list.reset(longer);
    return true;
}

// A line break in a name or value would smuggle further headers in.
bool AddHeaders(HeaderList& list, const CRV_UrlRequest& request) {
    return std::ranges::all_of(request.headers, [&list](const auto& header) {
        const auto& [name, value] = header;
        constexpr std::string_view kRefused("\r\n\0", 3);
        if (name.empty() || name.find_first_of(kRefused) != std::string::npos ||
            name.find(':') != std::string::npos ||
            value.find_first_of(kRefused) != std::string::npos) {
            return false;
        }
        return AddHeader(list, value.empty() ? name + ";" : name + ": " + value);
    });
}

std::size_t AskSize(CURL* curl, CURLINFO what) {
    curl_off_t size = 0;
    curl_easy_getinfo(curl, what, &size);
    return static_cast<std::size_t>(std::max<curl_off_t>(size, 0));
}

// Whoever watches can end the request within a tenth of a second.
CURLcode PerformWatched(CURL* curl, const CRV_UrlRequest& request) {
    constexpr int kLongestWait = 100;  // milliseconds
    const std::unique_ptr<CURLM, decltype([](CURLM* multi) { curl_multi_cleanup(multi); })> multi(
        curl_multi_init());
    if (!multi || curl_multi_add_handle(multi.get(), curl) != CURLM_OK) return CURLE_FAILED_INIT;
    CURLcode result = CURLE_ABORTED_BY_CALLBACK;
    for (int running = 1; running > 0;) {
        if (curl_multi_perform(multi.get(), &running) != CURLM_OK) break;
        if (!request.progress(AskSize(curl, CURLINFO_SIZE_DOWNLOAD_T),
                              AskSize(curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T)))
            break;
        if (running > 0) curl_multi_poll(multi.get(), nullptr, 0, kLongestWait, nullptr);
        int waiting = 0;
        if (const CURLMsg* const message = curl_multi_info_read(multi.get(), &waiting))
            result = message->data.result;
    }
    curl_multi_remove_handle(multi.get(), curl);
    return result;
}

bool Perform(CURL* curl, const HeaderList& headers, CRV_UrlRequest& request) {
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers.get());
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, AppendReply);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &request);
    const CURLcode result =
        request.progress ? PerformWatched(curl, request) : curl_easy_perform(curl);
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &request.status);
    if (result == CURLE_OK && request.status == 200) return true;
    request.reply.clear();
    return false;
}

// A server of one's own is there without any network.
bool LeadsToThisMachine(const std::string& url) {
    const std::unique_ptr<CURLU, decltype([](CURLU* parts) { curl_url_cleanup(parts); })> parts(
        curl_url());
    char* host = nullptr;
    if (!parts || curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK ||
        curl_url_get(parts.get(), CURLUPART_HOST, &host, 0) != CURLUE_OK) {
        return false;
    }
    const std::string name = host;
    curl_free(host);
    return name == "localhost" || name == "[::1]" || name.starts_with("127.");
}

void ClearReply(CRV_UrlRequest& request) {
    request.reply.clear();
    request.status = 0;
}

}  // namespace

bool UrlRequestRun(CRV_UrlRequest& request) {
    return request.method == UrlMethod::Post ? UrlRequestPost(request) : UrlRequestGet(request);
}

bool UrlRequestGet(CRV_UrlRequest& request) {
    ClearReply(request);
    const Curl curl = OpenCurl(request.url);
    HeaderList headers;
    if (!curl || !AddHeader(headers, "Cache-Control: no-cache") ||
        !AddHeader(headers, "Pragma: no-cache")) {
        return false;
    }
    curl_easy_setopt(curl.get(), CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl.get(), CURLOPT_MAXREDIRS, 10L);
    // Who asked over a safe connection isn't led to an open one.
    const bool safe = curl_strnequal(request.url.c_str(), "https:", 6) != 0;
    curl_easy_setopt(curl.get(), CURLOPT_REDIR_PROTOCOLS_STR, safe ? "https" : "http,https");
    return Perform(curl.get(), headers, request);
}

bool UrlRequestPost(CRV_UrlRequest& request) {
    ClearReply(request);
    const Curl curl = OpenCurl(request.url);
    HeaderList headers;
    if (!curl || !AddHeader(headers, "Pragma: no-cache") || !AddHeaders(headers, request)) {
        return false;
    }
    curl_easy_setopt(curl.get(), CURLOPT_POST, 1L);
    curl_easy_setopt(curl.get(), CURLOPT_POSTFIELDS, request.body.data());
    curl_easy_setopt(curl.get(), CURLOPT_POSTFIELDSIZE_LARGE,
                     static_cast<curl_off_t>(request.body.size()));
    return Perform(curl.get(), headers, request);
}

bool IsInternetConnected(const std::string& probeUrl) {
    if (!HasNetworkConnection() && !LeadsToThisMachine(probeUrl)) return false;
    if (probeUrl.empty()) return true;
    const Curl curl = OpenCurl(probeUrl);
    if (!curl) return false;
    curl_easy_setopt(curl.get(), CURLOPT_NOBODY, 1L);
    const CURLcode result = curl_easy_perform(curl.get());
    return result != CURLE_OPERATION_TIMEDOUT && result != CURLE_COULDNT_RESOLVE_HOST &&
           result != CURLE_COULDNT_RESOLVE_PROXY && result != CURLE_COULDNT_CONNECT;
}
