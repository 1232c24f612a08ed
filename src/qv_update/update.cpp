#include "qv_update/update.hpp"

#include <array>
#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <fmt/format.h>
#include <optional>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

#include "qv_base/build.hpp"
#include "qv_base/log.hpp"
#include "qv_base/program.hpp"
#include "qv_update/trust.hpp"

namespace qv_update {

namespace {

namespace fs = std::filesystem;

constexpr qv_base::Log log{"qv_update"};

std::string words_of(int fault) { return std::system_category().message(fault); }

std::optional<fs::path> absolute_variable(const char* name) {
    const char* value = std::getenv(name);
    return value && *value == '/' ? std::optional<fs::path>(value) : std::nullopt;
}

std::optional<fs::path> downloads_folder() {
    auto state = absolute_variable("XDG_STATE_HOME");
    if (auto home = absolute_variable("HOME"); !state && home) state = *home / ".local" / "state";
    return state ? std::optional(*state / "quarvel" / "update") : std::nullopt;
}

// Replaces whatever is there with an empty folder that nobody else can enter. Returns what went wrong, or nothing.
std::string prepare(const fs::path& folder) {
    std::error_code fault;
    fs::remove_all(folder, fault);  // if it is a link, only the link
    fs::path so_far;
    for (const fs::path& name : folder) {
        so_far /= name;
        if (!fault && ::mkdir(so_far.c_str(), 0700) != 0 && errno != EEXIST) fault = {errno, std::system_category()};
    }
    return fault ? fmt::format("{}: {}", folder.string(), fault.message()) : "";
}

// Removes what an interrupted run has left, as far as possible.
void clear_parts(const fs::path& folder) {
    std::error_code fault;
    std::vector<fs::path> parts;
    for (fs::directory_iterator entry(folder, fault), end; !fault && entry != end; entry.increment(fault))
        if (entry->path().extension() == ".part") parts.push_back(entry->path());
    for (const fs::path& part : parts) fs::remove(part, fault);
}

Failure failure_of(TransferFailure how) {
    if (how == TransferFailure::too_much) return Failure::damaged;
    return how == TransferFailure::cannot_write ? Failure::disk : Failure::network;
}

// The new file that a download is written to, closed whatever happens.
class Part {
  public:
    explicit Part(const fs::path& path)
        : descriptor_(::open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600)) {}
    Part(const Part&) = delete;
    Part& operator=(const Part&) = delete;
    ~Part() {
        if (descriptor_ >= 0) ::close(descriptor_);
    }

    bool open() const { return descriptor_ >= 0; }
    std::string write(std::span<const char> bytes) const {
        while (!bytes.empty()) {
            const ssize_t written = ::write(descriptor_, bytes.data(), bytes.size());
            if (written < 0 && errno == EINTR) continue;
            if (written < 0) return words_of(errno);
            bytes = bytes.subspan(static_cast<std::size_t>(written));
        }
        return "";
    }
    bool reach_disk() const { return ::fsync(descriptor_) == 0; }

  private:
    int descriptor_;
};

// A made-up next release, for screenshots of the menu.
Release made_up() {
    auto numbers = parse_version(qv_base::build::version).value_or(std::vector<std::uint64_t>{});
    numbers.resize(3);
    const std::string version = fmt::format("{}.{}.0", numbers[0], numbers[1] + 1);
    const std::string name = fmt::format("quarvel_{}-1_amd64.deb", version);
    return {.version = version,
            .name = name,
            .url = fmt::format("https://{}/downloads/{}", qv_base::build::online_host, name),
            .sha256 = std::string(64, '0'),
            .size = 26'401'620};
}

}  // namespace

std::unique_ptr<Update> Update::for_this_copy(Hooks hooks) {
    auto plan = plan_for(hooks.install_apk ? "android" : qv_base::package_name(), environment_overrides());
    if (!plan) {
        log.info("update: {}", plan.error());
        return nullptr;
    }
    for (const std::string& note : plan->notes) log.warning("update: {}", note);
    log.info("update: {} {} from {}", plan->package(), plan->version, plan->folder);
    const auto folder = downloads_folder();
    if (!folder) {
        log.warning("update: no state folder of the program's own: no updates");
        return nullptr;
    }
    return std::make_unique<Update>(Setup{.plan = std::move(*plan), .folder = *folder, .hooks = std::move(hooks)});
}

std::unique_ptr<Update> Update::showcase(std::string_view choice) {
    Status status{.stage = Stage::available, .release = made_up()};
    if (choice == "downloading") status = {Stage::downloading, {}, status.release, 9'900'607};
    if (choice == "installed") status.stage = Stage::installed;
    if (choice == "failed") status.stage = Stage::failed;
    return std::make_unique<Update>(std::move(status));
}

Update::Update(Setup setup) : setup_(std::move(setup)), real_(true) {}
Update::Update(Status fixed) : real_(false), status_(std::move(fixed)) {}

Status Update::status() const {
    const std::lock_guard lock(mutex_);
    return status_;
}

void Update::menu(bool shown) {
    if (shown == menu_shown_ || !real_) return;
    {
        const std::lock_guard lock(mutex_);
        menu_shown_ = shown;
        if (shown && !check_started_) status_.stage = Stage::checking;
    }
    menu_changed_.notify_all();
    if (!shown || std::exchange(check_started_, true)) return;
    try {
        thread_ = std::jthread([this](const std::stop_token& stop) { check(stop); });
    } catch (const std::system_error& error) {
        log.warning("update: no thread for the check: {}", error.what());
        publish(Stage::check_failed, {});
    }
}

void Update::download() {
    if (!real_) return;
    Release release;
    {
        const std::lock_guard lock(mutex_);
        const Stage stage = status_.stage;
        if (stage != Stage::available && stage != Stage::confirming && stage != Stage::failed) return;
        status_.stage = Stage::downloading;
        status_.received = 0;
        release = status_.release;
    }
    log.info("update: downloading {}", release.url);
    // The new thread joins the old one first, so that no frame has to wait for that.
    thread_.request_stop();
    try {
        thread_ = std::jthread([this, release, old = std::move(thread_)](const std::stop_token& stop) mutable {
            if (old.joinable()) old.join();
            fetch_and_install(release, stop);
        });
    } catch (const std::system_error& error) {
        log.warning("update: no thread for the download: {}", error.what());
        fail(Failure::other, {});
    }
}

void Update::cancel() {
    const std::lock_guard lock(mutex_);
    if (status_.stage != Stage::downloading) return;
    status_.stage = Stage::available;
    thread_.request_stop();
}

void Update::restart() {
    const std::lock_guard lock(mutex_);
    if (!real_ || status_.stage != Stage::installed) return;
    if (const std::error_code fault = relaunch()) {
        log.warning("update: the new version did not start ({}); start it by hand", fault.message());
        return;
    }
    status_.stage = Stage::closing;
}

// A thread that was asked to stop leaves the status alone: it belongs to the next one.
void Update::publish(Stage stage, const std::stop_token& stop) {
    const std::lock_guard lock(mutex_);
    if (!stop.stop_requested()) status_.stage = stage;
}

void Update::fail(Failure failure, const std::stop_token& stop) {
    const std::lock_guard lock(mutex_);
    if (stop.stop_requested()) return;
    status_.stage = Stage::failed;
    status_.failure = failure;
}

std::string Update::address(std::string_view name) const { return fmt::format("{}/{}", setup_.plan.folder, name); }

TransferOptions Update::transfer_options() const {
    return {.agent = "quarvel/" + setup_.plan.version,
            .allows_http = setup_.plan.folder.starts_with("http://"),
            .certificates = setup_.certificates};
}

void Update::check(const std::stop_token& stop) {
    clear_parts(setup_.folder);
    const std::string source = address("latest.json");
    std::string description;
    const auto fetched = fetch(transfer_options(), source, largest_description, stop, [&](std::span<const char> bytes) {
        description.append(bytes.data(), bytes.size());
        return std::string();
    });
    if (!fetched) {
        if (!stop.stop_requested()) log.warning("update: {}: {}", source, fetched.error().text());
        return publish(Stage::check_failed, stop);
    }
    auto release = read_release(description, setup_.plan);
    if (!release) {
        log.warning("update: {}: refused: {}", source, release.error());
        return publish(Stage::check_failed, stop);
    }
    if (!*release) {
        log.info("update: {}: nothing newer than {}", source, setup_.plan.version);
        return publish(Stage::up_to_date, stop);
    }
    log.info("update: {} is out ({}, {} bytes)", (*release)->version, (*release)->url, (*release)->size);
    const std::lock_guard lock(mutex_);
    status_ = {.stage = Stage::available, .release = std::move(**release)};
}

std::expected<Update::Arrived, TransferError> Update::receive(const Release& release, const fs::path& file,
                                                              const std::stop_token& stop) {
    const Part part(file);
    if (!part.open()) return std::unexpected(TransferError{TransferFailure::cannot_write, words_of(errno)});
    Sha256 digest;
    std::uint64_t received = 0;
    const auto size = fetch(transfer_options(), release.url, release.size, stop, [&](std::span<const char> bytes) {
        digest.feed(bytes.data(), bytes.size());
        received += bytes.size();
        std::string fault = part.write(bytes);
        const std::lock_guard lock(mutex_);
        if (fault.empty() && !stop.stop_requested()) status_.received = received;
        return fault;
    });
    if (!size) return std::unexpected(size.error());
    if (!part.reach_disk()) return std::unexpected(TransferError{TransferFailure::cannot_write, words_of(errno)});
    return Arrived{*size, digest.finish()};
}

// Waits for the menu, so that no password dialog interrupts a fight. False if the update has been cancelled by then.
bool Update::begin_installing(const std::stop_token& stop) {
    std::unique_lock lock(mutex_);
    menu_changed_.wait(lock, stop, [this] { return menu_shown_; });
    if (stop.stop_requested()) return false;
    status_.stage = Stage::installing;
    return true;
}

void Update::fetch_and_install(const Release& release, const std::stop_token& stop) {
    if (const std::string fault = prepare(setup_.folder); !fault.empty()) {
        log.warning("update: {}", fault);
        return fail(Failure::disk, stop);
    }
    const fs::path part = setup_.folder / (release.name + ".part"), file = setup_.folder / release.name;
    std::error_code fault;
    const auto arrived = receive(release, part, stop);
    if (!arrived) {
        fs::remove(part, fault);
        if (stop.stop_requested()) return log.info("update: download cancelled");
        log.warning("update: {}: {}", release.url, arrived.error().text());
        return fail(failure_of(arrived.error().how), stop);
    }
    if (arrived->size != release.size || arrived->sha256 != release.sha256) {
        fs::remove(part, fault);
        log.warning("update: damaged: {} bytes, sha256 {}; expected {} bytes, {}", arrived->size, arrived->sha256,
                    release.size, release.sha256);
        return fail(Failure::damaged, stop);
    }
    fs::rename(part, file, fault);
    if (fault) {
        log.warning("update: {} → {}: {}", part.string(), file.string(), fault.message());
        fs::remove(part, fault);
        return fail(Failure::disk, stop);
    }
    log.info("update: {} checked: size and SHA-256 match", file.string());
    if (begin_installing(stop)) return install_now(release, file, stop);
    fs::remove(file, fault);
    log.info("update: download cancelled");
}

void Update::install_now(const Release& release, const fs::path& file, const std::stop_token& stop) {
    const Plan& plan = setup_.plan;
    const std::string text = installing_text(plan.kind, release, plan.package(), file);
    if (plan.dry_run) {
        log.info("update: dry run, not run: {}", text);
        return publish(Stage::dry_run, stop);
    }
    log.info("update: {}", text);
    std::error_code fault;
    const InstallResult result = install(plan.kind, release, plan.package(), file, setup_.hooks, stop);
    if (stop.stop_requested()) return;
    switch (result.outcome) {
        case Outcome::installed:
            log.info("update: {} installed", release.version);
            std::filesystem::remove(file, fault);
            return publish(Stage::installed, stop);
        case Outcome::started:
            log.info("update: the installer of {} started; closing", release.version);
            return publish(Stage::closing, stop);
        case Outcome::confirming:
            log.info("update: the system asks to install {}", release.version);
            return publish(Stage::confirming, stop);
        case Outcome::not_allowed:
            log.info("update: installs from this app are not allowed; the settings page is open");
            return fail(Failure::permission, stop);
        case Outcome::not_authorized: log.warning("update: not authorized"); return fail(Failure::not_authorized, stop);
        case Outcome::damaged: log.warning("update: {}", result.text); return fail(Failure::damaged, stop);
        case Outcome::no_pkexec:
            log.warning("update: {}; the package is {}", result.text, file.string());
            return fail(Failure::no_pkexec, stop);
        case Outcome::failed:
            log.warning("update: {}", result.text);
            const bool tool = plan.kind != PackageKind::windows && plan.kind != PackageKind::android;
            return fail(tool ? Failure::install_failed : Failure::installer_failed, stop);
    }
}

}  // namespace qv_update
