#include "ap/session/spoken_schemes.h"
#include "ap/session/ap_client.h"
#include "core/file_writer.h"
#include "core/log.h"
#include "core/text.h"

static constexpr const char* Path = "vek-ap-tls-rooms.txt";  // list of the servers that were reached with TLS, one address per line
static constexpr std::size_t LongestFile = 1 << 20;

static std::string addressOf(const APClient& client) { return Str_Lower(std::string_view(client.uri()).substr(client.uri().find("://") + 3)); }

std::set<std::string>& SpokenSchemes::secure() {
    if (m_secure) return *m_secure;
    // Made before reading, so that after a failed read the set is empty and the file isn't read
    // again.
    m_secure.emplace();
    FileError error = FileError::None;
    const auto bytes = File_ReadWhole(Path, LongestFile, &error);
    m_isDamaged = !bytes && error != FileError::Missing && !File_KeepDamaged(Path);
    std::string_view text = bytes ? std::string_view(reinterpret_cast<const char*>(bytes->data()), bytes->size()) : "";
    while (!text.empty()) {
        const std::string_view line = text.substr(0, text.find('\n'));
        if (const std::string_view address = Str_Trim(line); !address.empty()) m_secure->emplace(address);
        // The last line may lack its line break; `min` then keeps the cut within the text.
        text.remove_prefix(std::min(line.size() + 1, text.size()));
    }
    return *m_secure;
}

void SpokenSchemes::store() {
    // Tries again to move the damaged file aside; until that works, changes stay in memory.
    m_isDamaged = m_isDamaged && !File_KeepDamaged(Path);
    if (m_isDamaged) return;
    std::string text;
    for (const std::string& address : secure()) text += address + '\n';
    BackgroundWriter_Enqueue(
        WriterSlot::TlsRooms, [](Bytes data) { return File_WriteReplaceOrDirect(Path, data) == FileError::None; }, Bytes_Of(text));
}

bool SpokenSchemes::prepare(APClient& client) {
    const std::string address = addressOf(client);
    if (client.isSchemeGiven()) {
        if (client.uri().starts_with("ws://") && secure().erase(address)) store();
        return false;
    }
    const bool isSecure = secure().contains(address);
    if (isSecure) client.useOnlyTls();
    if (!isSecure && m_plain.contains(address)) client.tryWithoutTls();
    return isSecure;
}

void SpokenSchemes::learn(const APClient& client) {
    const std::string address = addressOf(client);
    const bool isSecure = client.uri().starts_with("wss://");
    if (!isSecure && !client.isSchemeGiven()) m_plain.insert(address);  // TLS was tried first and failed, now or on an earlier connection
    if (!isSecure) return;
    m_plain.erase(address);
    if (secure().insert(address).second) store();
}
