#pragma once

#include <condition_variable>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <mutex>
#include <string>
#include <thread>

#include "qv_update/install.hpp"
#include "qv_update/release.hpp"
#include "qv_update/transfer.hpp"

namespace qv_update {

enum class Stage : std::uint8_t {
    idle,
    checking,
    up_to_date,
    check_failed,
    available,
    downloading,  // when everything has arrived, it waits for the start menu
    installing,   // the system asks for the password, then installs
    installed,
    confirming,  // the system asks the player
    dry_run,
    closing,  // the game has to close now
    failed,
};

enum class Failure : std::uint8_t {
    network,
    damaged,
    disk,
    not_authorized,
    install_failed,
    installer_failed,
    no_pkexec,
    permission,
    other,
};

struct Status {
    Stage stage{};
    Failure failure{};
    Release release;  // that the status is about
    std::uint64_t received = 0;
};

// Checks for a new release, downloads it and has it installed, in the background. Neither calls nor the destructor
// block.
class Update {
  public:
    struct Setup {
        Plan plan;
        std::filesystem::path folder;  // for downloads only: it is emptied before each
        Hooks hooks;
        std::string certificates;  // a file of the trusted ones; empty: the system's
    };

    // For this copy of the program. Null if it can't be updated; the log says why.
    static std::unique_ptr<Update> for_this_copy(Hooks hooks = {});

    // A made-up status that looks like the real thing, for screenshots of the menu: "available", "downloading",
    // "installed" or "failed".
    static std::unique_ptr<Update> showcase(std::string_view choice);

    explicit Update(Setup setup);
    explicit Update(Status fixed);

    void menu(bool shown);  // every frame; the first `true` starts the check
    void download();
    void cancel();
    void restart();

    Status status() const;
    PackageKind kind() const { return setup_.plan.kind; }

  private:
    struct Arrived {
        std::uint64_t size = 0;
        std::string sha256;
    };

    void check(const std::stop_token& stop);
    void fetch_and_install(const Release& release, const std::stop_token& stop);
    std::expected<Arrived, TransferError> receive(const Release& release, const std::filesystem::path& file,
                                                  const std::stop_token& stop);
    bool begin_installing(const std::stop_token& stop);
    void install_now(const Release& release, const std::filesystem::path& file, const std::stop_token& stop);
    void publish(Stage stage, const std::stop_token& stop);
    void fail(Failure failure, const std::stop_token& stop);
    std::string address(std::string_view name) const;
    TransferOptions transfer_options() const;

    Setup setup_;
    const bool real_;
    bool check_started_ = false;
    bool menu_shown_ = false;
    mutable std::mutex mutex_;
    std::condition_variable_any menu_changed_;
    Status status_;
    std::jthread thread_;  // the last member: it uses the others
};

}  // namespace qv_update
