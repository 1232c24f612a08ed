#include "qv_update/update.hpp"

#include <csignal>
#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/resource.h>

#include "own_folder.hpp"
#include "qv_base/build.hpp"
#include "qv_base/files.hpp"
#include "qv_base/program.hpp"
#include "qv_update/signing.hpp"
#include "qv_update/small_server.hpp"
#include "qv_update/trust.hpp"

namespace qv_update {

namespace {

namespace fs = std::filesystem;

void run(const std::string& command) { ASSERT_EQ(std::system((command + " >/dev/null 2>&1").c_str()), 0) << command; }

void write_program(const fs::path& path, std::string_view script) {
    std::ofstream(path) << "#!/bin/sh\n" << script << "\n";
    fs::permissions(path, fs::perms::owner_all);
}

// A computer of its own in a folder: a package manager with version 1 installed, a site that offers version 2, and a
// pkexec that allows everything. Root's half and the package tools are the real ones.
class Updates : public testing::Test {
  protected:
    void SetUp() override {
        fs::create_directories(programs_);
        for (const char* folder : {"var/lib/dpkg/info", "var/lib/dpkg/updates", "var/lib/apt/lists/partial",
                                   "var/cache/apt/archives/partial", "var/log/apt", "etc/apt/apt.conf.d",
                                   "etc/apt/preferences.d", "etc/apt/sources.list.d"})
            fs::create_directories(root_ / folder);
        std::ofstream(root_ / "var/lib/dpkg/status");
        write_program(
            programs_ / "apt-get",
            fmt::format("exec /usr/bin/apt-get -o Dir='{0}' -o Dir::State::status='{0}/var/lib/dpkg/status' -o "
                        "Dir::Bin::dpkg=/usr/bin/dpkg -o DPkg::Options::='--root={0}' -o "
                        "DPkg::Options::=--force-not-root -o DPkg::Options::=--force-script-chrootless -o "
                        "DPkg::Options::=--force-bad-path -o DPkg::Options::='--log={0}/dpkg.log' \"$@\"",
                        root_.string()));
        half_ = (qv_base::program_path()->parent_path() / "install-update-of-tests").string();
        allow_ = fmt::format("shift; exec '{}' \"$@\"", half_);
        write_program(programs_ / "pkexec", allow_);

        path_ = std::getenv("PATH");
        ::setenv("PATH", fmt::format("{}:{}", programs_.string(), path_).c_str(), 1);
        for (const char* version : {"1.0.0", "2.0.0"}) make_package(version);
        run(fmt::format("apt-get install -y '{}'", package("1.0.0").string()));
        ASSERT_EQ(installed(), "1.0.0");
        ASSERT_FALSE(qv_base::replace_file(home_ / "key.pem", key_file()));
        run(fmt::format("tools/release '{}' '{}'", (home_ / "key.pem").string(), package("2.0.0").string()));
    }
    void TearDown() override { ::setenv("PATH", path_.c_str(), 1); }

    fs::path package(std::string_view version) const { return home_ / fmt::format("quarvel_{}-1_amd64.deb", version); }

    void make_package(std::string_view version) {
        const fs::path tree = home_ / "tree";
        fs::create_directories(tree / "DEBIAN");
        fs::create_directories(tree / "usr/share/quarvel");
        std::ofstream(tree / "usr/share/quarvel/version") << version;
        std::ofstream(tree / "usr/share/quarvel/key") << qv_base::build::update_key;  // as its programs have it
        std::ofstream(tree / "DEBIAN/control") << fmt::format(
            "Package: quarvel\nVersion: {}-1\nArchitecture: amd64\nMaintainer: a <a@example>\nDescription: a game\n",
            version);
        run(fmt::format("dpkg-deb --root-owner-group -b '{}' '{}'", tree.string(), package(version).string()));
    }

    std::string installed() const {
        return qv_base::read_file(root_ / "usr/share/quarvel/version").value_or("nothing");
    }

    // An update that the site answers, run until there is an offer or its check has ended.
    std::unique_ptr<Update> found() {
        Overrides overrides{.folder = site_.address()};
        auto update = std::make_unique<Update>(
            Update::Setup{.plan = plan_for("debian", overrides).value(), .folder = home_ / "state" / "update"});
        update->menu(true);
        until(*update, [](const Status& status) { return status.stage != Stage::checking; });
        return update;
    }

    static Status until(const Update& update, const std::function<bool(const Status&)>& fits) {
        for (int wait = 0; wait < 30'000 && !fits(update.status()); ++wait)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        return update.status();
    }
    static Status ended(const Update& update) {
        return until(update, [](const Status& status) {
            return status.stage != Stage::downloading && status.stage != Stage::installing;
        });
    }

    OwnFolder own_;
    const fs::path& home_ = own_.path;
    fs::path root_ = home_ / "root", programs_ = home_ / "programs";
    std::string path_, half_, allow_;
    SmallServer site_{
        [this](std::string_view path) { return http(qv_base::read_file(home_ / path.substr(1)).value_or("")); }};
};

}  // namespace

TEST_F(Updates, InstallTheNewVersionWhenTheMenuIsBack) {
    const auto update = found();
    ASSERT_EQ(update->status().stage, Stage::available);
    EXPECT_EQ(update->status().release.version, "2.0.0");
    update->menu(false);  // a match began
    update->download();
    until(*update, [](const Status& status) { return status.received == status.release.size; });
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_EQ(update->status().stage, Stage::downloading) << "no password is asked for in a fight";
    update->menu(true);
    EXPECT_EQ(ended(*update).stage, Stage::installed);
    EXPECT_EQ(installed(), "2.0.0");
    EXPECT_TRUE(fs::is_empty(home_ / "state/update"));
}

TEST_F(Updates, ThatFailLeaveTheOldVersionAndCanBeTriedAgain) {
    const fs::path downloaded = home_ / "state/update/quarvel_2.0.0-1_amd64.deb";
    const struct {
        std::string_view name;
        std::string pkexec;
        Failure failure;
    } cases[]{
        {"refused", "exit 126", Failure::not_authorized},
        {"no agent", "exit 127", Failure::not_authorized},
        {"the package manager is busy", "exit 100", Failure::install_failed},
        {"a full disk", "trap '' XFSZ; ulimit -f 0; " + allow_, Failure::install_failed},
        {"the open file is changed while the password is typed", "echo x >>'" + downloaded.string() + "'; " + allow_,
         Failure::damaged},
        {"another signature", "'" + half_ + "' $2 $3 AAAA", Failure::damaged},
    };
    const auto update = found();
    for (const auto& each : cases) {
        write_program(programs_ / "pkexec", each.pkexec);
        update->download();
        const Status status = ended(*update);
        EXPECT_EQ(status.stage, Stage::failed) << each.name;
        EXPECT_EQ(status.failure, each.failure) << each.name;
        EXPECT_EQ(installed(), "1.0.0") << each.name;
    }
    // A file put in the place of the checked one changes nothing: root reads what was open before.
    write_program(programs_ / "pkexec",
                  fmt::format("mv '{0}' '{0}.old'; echo evil >'{0}'; {1}", downloaded.string(), allow_));
    update->download();
    EXPECT_EQ(ended(*update).stage, Stage::installed);
    EXPECT_EQ(installed(), "2.0.0");
}

// As some window managers do; all that they start inherits it.
TEST_F(Updates, ThatAreRefusedSaySoEvenIfOurParentIgnoresItsChildren) {
    const auto handler = std::signal(SIGCHLD, SIG_IGN);
    write_program(programs_ / "pkexec", "exit 126");
    const auto update = found();
    update->download();
    EXPECT_EQ(ended(*update).failure, Failure::not_authorized);
    std::signal(SIGCHLD, handler);
}

TEST_F(Updates, NeverPutAnOlderReleaseInThePlaceOfANewerOne) {
    make_package("0.9.0");
    const std::string old = qv_base::read_file(package("0.9.0")).value();
    Sha256 digest;
    digest.feed(old.data(), old.size());
    const std::string line = fmt::format("quarvel debian-x64 0.9.0 {} {}\n", old.size(), digest.finish());
    const std::string ask_root =
        fmt::format("'{}' debian-x64 0.9.0 {} <'{}'", half_, signature_of(line), package("0.9.0").string());
    EXPECT_EQ(std::system(ask_root.c_str()), 0) << "a game that still runs as 0.8 only has to restart";
    EXPECT_EQ(installed(), "1.0.0");
}

TEST_F(Updates, ThatFindTheDiskFullSaySo) {
    const auto update = found();
    rlimit before{};
    ::getrlimit(RLIMIT_FSIZE, &before);
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    const rlimit full{.rlim_cur = 100, .rlim_max = before.rlim_max};
    ::setrlimit(RLIMIT_FSIZE, &full);
    update->download();
    const Status status = ended(*update);
    ::setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);
    EXPECT_EQ(status.failure, Failure::disk);
}

TEST_F(Updates, NeedPkexec) {
    fs::remove(programs_ / "pkexec");
    ::setenv("PATH", programs_.c_str(), 1);
    const auto update = found();
    update->download();
    EXPECT_EQ(ended(*update).failure, Failure::no_pkexec);
    EXPECT_EQ(installed(), "1.0.0");
}

TEST_F(Updates, CanBeCancelledUntilTheyInstall) {
    const auto update = found();
    update->menu(false);
    update->download();
    until(*update, [](const Status& status) { return status.received == status.release.size; });
    update->cancel();
    EXPECT_EQ(update->status().stage, Stage::available);
    update->menu(true);
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    EXPECT_EQ(update->status().stage, Stage::available);
    EXPECT_EQ(installed(), "1.0.0");
}

TEST(Showcase, CanBeCancelledAndFetchesNothing) {
    const auto update = Update::showcase("downloading");
    EXPECT_EQ(update->status().release.version, "1.1.0");
    update->cancel();
    EXPECT_EQ(update->status().stage, Stage::available);
    update->download();
    EXPECT_EQ(update->status().stage, Stage::available);
}

TEST_F(Updates, RefuseAPackageThatIsNotTheSignedOne) {
    const auto update = found();
    std::ofstream(package("2.0.0"), std::ios::in | std::ios::out) << "x";
    update->download();
    EXPECT_EQ(ended(*update).failure, Failure::damaged);
    fs::remove(home_ / "latest.json");
    EXPECT_EQ(found()->status().stage, Stage::check_failed);
}

}  // namespace qv_update
