#include "qv_update/transfer.hpp"

#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <signal.h>

#include "own_folder.hpp"
#include "qv_base/children.hpp"
#include "qv_base/files.hpp"
#include "qv_update/small_server.hpp"

namespace qv_update {

namespace {

struct Fetched {
    std::string body, verdict;
};

Fetched get(const TransferOptions& options, const std::string& address, std::uint64_t most = 5) {
    Fetched fetched;
    const auto size = fetch(options, address, most, {}, [&](std::span<const char> bytes) {
        fetched.body.append(bytes.data(), bytes.size());
        return std::string();
    });
    fetched.verdict = size ? fmt::format("{} bytes", *size) : size.error().text();
    return fetched;
}

}  // namespace

TEST(Transfers, EndWithAllBytesOrWithTheReason) {
    const SmallServer server([](std::string_view path) {
        if (path == "/whole") return http("hello");
        if (path == "/more") return http("hello!");
        if (path == "/short") return std::string("HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhel");
        if (path == "/lost") return http("no", "404 Not Found");
        if (path == "/unchanged") return http("", "304 Not Modified");
        if (path == "/moved") return http("", "302 Found", "Location: http://localhost/whole\r\n");
        return std::string();
    });
    const std::pair<std::string_view, std::string_view> cases[]{
        {"/whole", "5 bytes"},          {"/more", "more bytes than offered"}, {"/short", "broke off: "},
        {"/lost", "HTTP status 404"},   {"/unchanged", "HTTP status 304"},    {"/moved", "no connection: "},
        {"/silent", "no connection: "},
    };
    for (const auto& [path, expected] : cases) {
        const TransferOptions options{
            .agent = "quarvel/1.0.0", .allows_http = true, .idle_timeout = path == "/silent" ? 1 : 100};
        const Fetched fetched = get(options, server.address() + std::string(path));
        EXPECT_TRUE(fetched.verdict.starts_with(expected)) << path << ": " << fetched.verdict;
        EXPECT_EQ(fetched.body, path == "/whole" ? "hello" : path == "/short" ? "hel" : "") << path;
    }
    EXPECT_TRUE(get({.agent = "quarvel/1.0.0"}, server.address() + "/whole").verdict.starts_with("no connection: "))
        << "http where only https is allowed";
}

TEST(Transfers, StopWhenTheyAreAskedTo) {
    const SmallServer server([](std::string_view) { return std::string(); });
    std::stop_source source;
    const std::jthread other([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        source.request_stop();
    });
    const auto size = fetch({.allows_http = true}, server.address(), 5, source.get_token(), [](auto) { return ""; });
    EXPECT_EQ(size.error().how, TransferFailure::cancelled);
}

// The files of this server are complete HTTP answers.
TEST(Transfers, BelieveOnlyCertificatesForTheRightName) {
    const OwnFolder own;
    const std::filesystem::path& folder = own.path;
    for (const char* name : {"localhost", "elsewhere"}) {
        const std::string make = fmt::format(
            "cd '{0}' && openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -days 2 -subj "
            "/CN={1} -addext subjectAltName=DNS:{1} -keyout {1}.key -out {1}.pem 2>{1}.log",
            folder.string(), name);
        ASSERT_EQ(std::system(make.c_str()), 0);
    }
    ASSERT_FALSE(qv_base::replace_file(folder / "whole", http("hello")));
    ASSERT_FALSE(
        qv_base::replace_file(folder / "moved", http("", "302 Found", "Location: http://localhost/whole\r\n")));

    struct Case {
        std::string_view served, believed, path, expected;
    };
    const Case cases[]{{"localhost", "localhost", "whole", "5 bytes"},
                       {"localhost", "elsewhere", "whole", "no connection: "},
                       {"elsewhere", "elsewhere", "whole", "no connection: "},
                       {"localhost", "localhost", "moved", "no connection: "}};
    int port = 10000 + ::getpid() % 20000;  // below the system's ephemeral ports
    for (const Case& each : cases) {
        ++port;
        const std::string serve = fmt::format(
            "cd '{0}' && exec openssl s_server -HTTP -accept {1} -cert {2}.pem -key {2}.key >server.log 2>&1",
            folder.string(), port, each.served);
        const auto server = qv_base::start_child({.words = {"sh", "-c", serve}});
        ASSERT_TRUE(server);
        const TransferOptions options{.agent = "quarvel/1.0.0",
                                      .certificates = (folder / each.believed).string() + ".pem"};
        const std::string address = fmt::format("https://localhost:{}/{}", port, each.path);
        Fetched fetched = get(options, address);
        for (int wait = 0; wait < 2000 && fetched.verdict.contains("connect to"); ++wait) {  // it is still starting
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            fetched = get(options, address);
        }
        EXPECT_TRUE(fetched.verdict.starts_with(each.expected)) << each.served << " " << each.path << fetched.verdict;
        ::kill(*server, SIGKILL);
    }
}

}  // namespace qv_update
