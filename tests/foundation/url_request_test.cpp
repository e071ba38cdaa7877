/*
 * Runs web requests and the update check against servers that play back a prepared answer, then
 * looks at the result and at the bytes the server was asked with. A request object is used for
 * several runs in a row, which also shows that a failed run leaves no old reply in it.
 */
#include "foundation/url_request.h"

#include <gtest/gtest.h>

#include "foundation/update_check.h"
#include "tests/foundation/played_server.h"

TEST(UrlRequest, GetsAWholeFileOrNothing) {
    const std::string body(2'500'000, 'z');
    CRV_UrlRequest request;
    OneAnswerServer whole(WebAnswer(body));
    request.url = whole.Url() + "/file";
    EXPECT_TRUE(UrlRequestRun(request));
    EXPECT_EQ(request.reply, body);
    // One byte less than the body has, so the reply is just too large and must fail as a whole
    // instead of being cut.
    request.largestReply = body.size() - 1;
    EXPECT_FALSE(UrlRequestRun(request));
    request.largestReply = body.size();

    // In turn: an answer that breaks off after 1,000,000 bytes, an error status, and text that is
    // no HTTP. The transfer itself may work, yet the run must fail.
    for (const std::string& answer :
         {WebAnswer(body).substr(0, 1'000'000), WebAnswer("x", "404 No"), std::string("nonsense"),
          std::string()}) {
        OneAnswerServer bad(answer);
        request.url = bad.Url();
        EXPECT_FALSE(UrlRequestRun(request));
        EXPECT_EQ(request.reply, "");
    }
    request.url = "file:///etc/hostname";
    EXPECT_FALSE(UrlRequestRun(request));
}

TEST(UrlRequest, PostSendsBodyAndHeadersButNoSmuggledOnes) {
    OneAnswerServer server(WebAnswer("done"));
    CRV_UrlRequest request;
    request.url = server.Url() + "/order?x=1";
    request.method = UrlMethod::Post;
    request.headers = {{"Content-Type", "text/xml"}, {"X-Empty", ""}};
    // The length is given because the zero byte would otherwise end the text after "a".
    request.body = std::string("a\0b", 3);
    EXPECT_TRUE(UrlRequestRun(request));
    // The line break would end this header and begin another, so the request must be refused
    // before anything of it is sent.
    request.headers.emplace_back("X-Name", "a\r\nX-Evil: 1");
    EXPECT_FALSE(UrlRequestRun(request));

    const std::string& asked = server.Asked();
    EXPECT_TRUE(asked.starts_with("POST /order?x=1 HTTP/1.1\r\n"));
    EXPECT_NE(asked.find("User-Agent: InetURL/1.0\r\n"), std::string::npos);
    EXPECT_NE(asked.find("Content-Type: text/xml\r\n"), std::string::npos);
    // Seven bytes: four for the blank line that ends the headers, three for the body with its zero
    // byte.
    EXPECT_TRUE(asked.ends_with(std::string("\r\n\r\na\0b", 7)));
    EXPECT_EQ(asked.find("Evil"), std::string::npos);
}

TEST(UpdateCheck, OffersOnlyNewerMinorVersions) {
    struct Case {
        std::string reply;
        bool answered;
        bool available;
    };
    // The line between old and new lies between 3.44 and 3.45. 4.99 is a valid answer but has
    // another major number, so nothing is offered; white space around the number is allowed, other
    // text is not.
    const Case cases[] = {
        {"3.45", true, true},     {" 3.45\r\n", true, true},
        {"3.44", true, false},    {"4.99", true, false},
        {"3", false, false},      {"", false, false},
        {"3.", false, false},     {"<html>3.45</html>", false, false},
        {"3.99 x", false, false}, {"-3.45", false, false},
    };
    for (const Case& test : cases) {
        OneAnswerServer server(WebAnswer(test.reply));
        CRV_UpdateCheck check;
        EXPECT_EQ(UpdateCheckQuery(check, server.Url() + "/"), test.answered) << test.reply;
        EXPECT_EQ(check.IsUpdateAvailable(), test.available) << test.reply;
        EXPECT_NE(server.Asked().find("GET /swupdate/swvers.php?pcd=8660 "), std::string::npos);
    }
    CRV_UpdateCheck check;
    EXPECT_TRUE(UpdateCheckQuery(check, ""));
    EXPECT_FALSE(check.IsUpdateAvailable());
}
