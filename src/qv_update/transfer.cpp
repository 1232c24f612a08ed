#include "qv_update/transfer.hpp"

#include <array>
#include <curl/curl.h>
#include <fmt/format.h>
#include <memory>
#include <optional>

namespace qv_update {

namespace {

struct Transfer {
    const ByteSink& take;
    std::uint64_t most = 0, received = 0;
    std::optional<TransferError> fault;  // of our own; curl only knows that we aborted the transfer
};

std::size_t receive(char* bytes, std::size_t, std::size_t count, void* pointer) {
    auto& transfer = *static_cast<Transfer*>(pointer);
    if (transfer.received + count > transfer.most) {
        transfer.fault = {TransferFailure::too_much, ""};
        return 0;
    }
    if (std::string why = transfer.take({bytes, count}); !why.empty()) {
        transfer.fault = {TransferFailure::cannot_write, std::move(why)};
        return 0;
    }
    transfer.received += count;
    return count;
}

struct EndEasy {
    void operator()(CURL* easy) const { curl_easy_cleanup(easy); }
};
struct EndMulti {
    void operator()(CURLM* multi) const { curl_multi_cleanup(multi); }
};
struct EndList {
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};

void set_up(CURL* easy, const TransferOptions& options, const std::string& address, curl_slist* headers,
            Transfer& transfer) {
    curl_easy_setopt(easy, CURLOPT_URL, address.c_str());
    curl_easy_setopt(easy, CURLOPT_USERAGENT, options.agent.c_str());
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, headers);
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, options.allows_http ? "http,https" : "https");
    curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "https");
    curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(easy, CURLOPT_FAILONERROR, 1L);
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT, 15L);
    curl_easy_setopt(easy, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(easy, CURLOPT_LOW_SPEED_TIME, options.idle_timeout);
    curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);  // or a dead name server delays quitting
    if (!options.certificates.empty()) curl_easy_setopt(easy, CURLOPT_CAINFO, options.certificates.c_str());
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, receive);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, &transfer);
}

bool broke_off(CURLcode code) {
    return code == CURLE_PARTIAL_FILE || code == CURLE_RECV_ERROR || code == CURLE_SEND_ERROR ||
           code == CURLE_GOT_NOTHING || code == CURLE_HTTP2_STREAM;
}

std::optional<TransferError> verdict(CURL* easy, CURLcode code, const char* words) {
    long status = 0;
    curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
    const bool answered = code == CURLE_OK || code == CURLE_HTTP_RETURNED_ERROR;
    if (answered && (status < 200 || status > 299))
        return TransferError{TransferFailure::status, fmt::format("{}", status)};
    if (code == CURLE_OK) return std::nullopt;
    return TransferError{broke_off(code) ? TransferFailure::broke_off : TransferFailure::no_connection,
                         *words ? words : curl_easy_strerror(code)};
}

}  // namespace

std::string TransferError::text() const {
    switch (how) {
        case TransferFailure::no_connection: return "no connection: " + detail;
        case TransferFailure::status: return "HTTP status " + detail;
        case TransferFailure::broke_off: return "broke off: " + detail;
        case TransferFailure::too_much: return "more bytes than offered";
        case TransferFailure::cancelled: return "cancelled";
        case TransferFailure::cannot_write: return "cannot write: " + detail;
    }
    return detail;
}

std::expected<std::uint64_t, TransferError> fetch(const TransferOptions& options, const std::string& address,
                                                  std::uint64_t most, const std::stop_token& stop,
                                                  const ByteSink& take) {
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    Transfer transfer{.take = take, .most = most};
    const std::unique_ptr<curl_slist, EndList> headers(curl_slist_append(nullptr, "Cache-Control: no-cache"));
    const std::unique_ptr<CURLM, EndMulti> multi(curl_multi_init());
    const std::unique_ptr<CURL, EndEasy> easy(curl_easy_init());
    if (ready != CURLE_OK || !multi || !easy)
        return std::unexpected(TransferError{TransferFailure::no_connection, curl_easy_strerror(CURLE_FAILED_INIT)});
    std::array<char, CURL_ERROR_SIZE> words{};
    set_up(easy.get(), options, address, headers.get(), transfer);
    curl_easy_setopt(easy.get(), CURLOPT_ERRORBUFFER, words.data());
    curl_multi_add_handle(multi.get(), easy.get());

    const std::stop_callback wake(stop, [&] { curl_multi_wakeup(multi.get()); });
    std::optional<TransferError> fault;
    for (int running = 1; running > 0 && !fault;) {
        if (stop.stop_requested())
            fault = {TransferFailure::cancelled, ""};
        else if (const CURLMcode code = curl_multi_perform(multi.get(), &running); code != CURLM_OK)
            fault = {TransferFailure::no_connection, curl_multi_strerror(code)};
        else if (running > 0)
            curl_multi_poll(multi.get(), nullptr, 0, 1000, nullptr);
    }
    int left = 0;
    if (const CURLMsg* message = curl_multi_info_read(multi.get(), &left); message && !fault)
        fault = transfer.fault ? transfer.fault : verdict(easy.get(), message->data.result, words.data());
    curl_multi_remove_handle(multi.get(), easy.get());
    if (fault) return std::unexpected(std::move(*fault));
    return transfer.received;
}

}  // namespace qv_update
