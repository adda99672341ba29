/*
 * Makes a test authority and a server certificate signed by it, listens on a free loopback port
 * and answers HTTPS requests through the test's function. One thread accepts connections and
 * starts a further thread for each. These threads and the destructor share the list of open
 * handles, which `m_lock` guards.
 */
#include "tests/support/https_peer.h"
#include "platform/http.h"

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <memory>
#include <netinet/in.h>
#include <openssl/ec.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

// `X509_add_ext` stores a copy, so the extension is freed here.
static void extend(X509* certificate, X509* issuer, int kind, const std::string& value) {
    X509V3_CTX context;
    X509V3_set_ctx(&context, issuer, certificate, nullptr, nullptr, 0);
    X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, &context, kind, value.c_str());
    X509_add_ext(certificate, extension, -1);
    X509_EXTENSION_free(extension);
}

// Without an issuer this makes the authority, which signs itself; otherwise a server certificate
// for `name`. Both are valid from an hour ago until an hour from now.
static X509* makeCertificate(const std::string& name, EVP_PKEY* key, X509* issuer, EVP_PKEY* issuerKey) {
    X509* certificate = X509_new();
    X509_set_version(certificate, X509_VERSION_3);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), issuer ? 2 : 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_NAME* subject = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(subject, "CN", MBSTRING_UTF8, reinterpret_cast<const unsigned char*>(name.c_str()), -1, -1, 0);
    X509_set_issuer_name(certificate, issuer ? X509_get_subject_name(issuer) : subject);
    extend(certificate, issuer ? issuer : certificate, NID_basic_constraints, issuer ? "CA:FALSE" : "critical,CA:TRUE");
    // Clients compare the host with this name, so it must equal the host that the test serves.
    if (issuer) extend(certificate, issuer, NID_subject_alt_name, "DNS:" + name);
    X509_sign(certificate, issuerKey, EVP_sha256());
    return certificate;
}

// The order of the members matters: they are built from top to bottom, and `own` needs both keys
// and the authority.
struct HttpsPeer::Keys {
    EVP_PKEY* authorityKey = EVP_EC_gen("P-256");
    EVP_PKEY* ownKey = EVP_EC_gen("P-256");
    X509* authority = makeCertificate("Test authority", authorityKey, nullptr, authorityKey);
    X509* own;
    SSL_CTX* context = SSL_CTX_new(TLS_server_method());

    Keys(const std::string& name, const std::string& authorityFile) : own(makeCertificate(name, ownKey, authority, authorityKey)) {
        std::FILE* file = std::fopen(authorityFile.c_str(), "w");
        PEM_write_X509(file, authority);
        std::fclose(file);
        SSL_CTX_use_certificate(context, own);
        SSL_CTX_use_PrivateKey(context, ownKey);
    }
    ~Keys() {
        SSL_CTX_free(context);
        X509_free(own);
        X509_free(authority);
        EVP_PKEY_free(ownKey);
        EVP_PKEY_free(authorityKey);
    }
};

HttpsPeer::HttpsPeer(const std::string& certificateName, Answer answer)
    : m_answer(std::move(answer)), m_keys(std::make_unique<Keys>(certificateName, authorityFile())) {
    // Writing to a connection that the client has closed would otherwise end the whole test
    // program; now `send` just returns false.
    std::signal(SIGPIPE, SIG_IGN);
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    m_listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (bind(m_listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(m_listener, 16) != 0) throw std::runtime_error("no port for the test");
    // The address asked for port 0, so the system chose a free one, which is read back here.
    getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &size);
    m_port = ntohs(address.sin_port);
    m_accepting = std::thread([this] { acceptAll(); });
}

HttpsPeer::~HttpsPeer() {
    // Wakes the waiting `accept4` with an error. Once that thread is joined, no new talks can
    // appear in the lists.
    shutdown(m_listener, SHUT_RDWR);
    m_accepting.join();
    close(m_listener);
    {
        // Shutting the sockets down ends reads that still wait. The lock must be released before
        // the joins, since each talk takes it at its end.
        const std::lock_guard lock(m_lock);
        for (const int handle : m_open) shutdown(handle, SHUT_RDWR);
    }
    for (std::thread& talk : m_talks) talk.join();
}

void HttpsPeer::serve(const std::string& host) const { Http_MapHost(host, "127.0.0.1", m_port, authorityFile()); }

std::string HttpsPeer::ok(std::string_view body) {
    return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + std::string(body);
}

void HttpsPeer::acceptAll() {
    for (int handle; (handle = accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
        ++m_connections;
        const std::lock_guard lock(m_lock);
        m_open.push_back(handle);
        m_talks.emplace_back([this, handle] { talk(handle); });
    }
}

void HttpsPeer::talk(int handle) {
    SSL* ssl = SSL_new(m_keys->context);
    SSL_set_fd(ssl, handle);
    const Send send = [&](std::string_view text) { return SSL_write(ssl, text.data(), static_cast<int>(text.size())) > 0; };
    std::string request;
    char piece[4096];
    // `SSL_accept` shakes hands in the first round and returns 1 at once in later ones.
    for (int count; SSL_accept(ssl) == 1 && (count = SSL_read(ssl, piece, sizeof piece)) > 0;) {
        request.append(piece, count);
        // A request can arrive in pieces; it is complete when the text ends with the blank line
        // behind the headers.
        if (!request.ends_with("\r\n\r\n")) continue;
        if (!m_answer(request, send)) break;
        request.clear();
    }
    SSL_shutdown(ssl);  // sends a closing message, without which clients may take the answer for incomplete
    SSL_free(ssl);
    // Removes and closes the handle under one lock, or the destructor could shut down a new socket
    // that got the same number.
    const std::lock_guard lock(m_lock);
    m_open.remove(handle);
    close(handle);
}
