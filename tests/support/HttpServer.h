#pragma once

#include <netinet/in.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <unistd.h>

#include <charconv>
#include <csignal>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

/// A key with a certificate that it has signed itself.
class TestCertificate {
public:
    /// `address` is a dotted IPv4 address.
    explicit TestCertificate(const std::string& address) {
        X509* certificate = m_certificate.get();
        X509_set_version(certificate, X509_VERSION_3);
        ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
        X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
        X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
        X509_NAME* name = X509_get_subject_name(certificate);
        const auto* text = reinterpret_cast<const unsigned char*>(address.c_str());
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, text, -1, -1, 0);
        X509_set_issuer_name(certificate, name);
        X509_EXTENSION* names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, ("IP:" + address).c_str());
        X509_add_ext(certificate, names, -1);
        X509_EXTENSION_free(names);
        X509_set_pubkey(certificate, m_key.get());
        X509_sign(certificate, m_key.get(), EVP_sha256());
    }

    void save(const std::string& path) const {
        BIO* file = BIO_new_file(path.c_str(), "w");
        PEM_write_bio_X509(file, m_certificate.get());
        BIO_free(file);
    }

    X509* get() const { return m_certificate.get(); }
    EVP_PKEY* getKey() const { return m_key.get(); }

private:
    std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> m_key{EVP_EC_gen("P-256"), &EVP_PKEY_free};
    std::unique_ptr<X509, decltype(&X509_free)> m_certificate{X509_new(), &X509_free};
};

/// Gives each request, on a thread of its own, the answer that the test's function makes of it, and closes the
/// connection.
class HttpServer {
public:
    /// Writes to the client at once, for answers that come in pieces.
    using Write = std::function<void(const std::string&)>;
    /// Takes the whole request as it came.
    using Answer = std::function<std::string(const std::string& request, const Write& write)>;

    explicit HttpServer(Answer answer, const TestCertificate* certificate = nullptr) : m_answer(std::move(answer)) {
        if (certificate) {
            m_context.reset(SSL_CTX_new(TLS_server_method()));
            SSL_CTX_use_certificate(m_context.get(), certificate->get());
            SSL_CTX_use_PrivateKey(m_context.get(), certificate->getKey());
        }
        m_acceptor = std::thread([this] { acceptAll(); });
    }

    ~HttpServer() {
        ::shutdown(m_listener, SHUT_RDWR);
        m_acceptor.join();
        for (std::thread& thread : m_threads)
            thread.join();
        ::close(m_listener);
    }

    HttpServer(const HttpServer&) = delete;
    HttpServer& operator=(const HttpServer&) = delete;

    std::string url(const std::string& path) const {
        return (m_context ? "https://127.0.0.1:" : "http://127.0.0.1:") + std::to_string(m_port) + path;
    }

    /// All that have come whole so far.
    std::vector<std::string> requests() const {
        std::lock_guard lock(m_mutex);
        return m_requests;
    }

private:
    static int listenOnLoopback(std::uint16_t& port) {
        const int listener = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_in address = {AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t length = sizeof address;
        ::bind(listener, reinterpret_cast<sockaddr*>(&address), length);
        ::listen(listener, 8);
        ::getsockname(listener, reinterpret_cast<sockaddr*>(&address), &length);
        port = ntohs(address.sin_port);
        return listener;
    }

    void acceptAll() {
        // OpenSSL writes to clients that have gone. The client's own threads stay as they are.
        sigset_t signals;
        sigemptyset(&signals);
        sigaddset(&signals, SIGPIPE);
        pthread_sigmask(SIG_BLOCK, &signals, nullptr);

        for (int peer; (peer = ::accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
            m_threads.emplace_back([this, peer] {
                serve(peer);
                ::close(peer);
            });
        }
    }

    void serve(int peer) {
        if (!m_context) {
            answer([peer](char* bytes, int size) { return static_cast<int>(::recv(peer, bytes, size, 0)); },
                   [peer](const std::string& bytes) { ::send(peer, bytes.data(), bytes.size(), MSG_NOSIGNAL); });
            return;
        }
        const std::unique_ptr<SSL, decltype(&SSL_free)> ssl(SSL_new(m_context.get()), &SSL_free);
        SSL_set_fd(ssl.get(), peer);
        if (SSL_accept(ssl.get()) == 1) {
            answer([&ssl](char* bytes, int size) { return SSL_read(ssl.get(), bytes, size); },
                   [&ssl](const std::string& bytes) {
                       SSL_write(ssl.get(), bytes.data(), static_cast<int>(bytes.size()));
                   });
            SSL_shutdown(ssl.get());
        }
    }

    void answer(const std::function<int(char*, int)>& read, const Write& write) {
        std::string request;
        char bytes[16'384];
        while (!isWhole(request)) {
            const int count = read(bytes, sizeof bytes);
            if (count <= 0)
                return;
            request.append(bytes, static_cast<std::size_t>(count));
        }
        {
            std::lock_guard lock(m_mutex);
            m_requests.push_back(request);
        }
        write(m_answer(request, write));
    }

    static bool isWhole(const std::string& request) {
        const auto end = request.find("\r\n\r\n");
        if (end == std::string::npos)
            return false;
        const std::string name = "\r\nContent-Length: ";
        std::size_t length = 0;
        if (const auto field = request.find(name); field < end)
            std::from_chars(request.data() + field + name.size(), request.data() + end, length);
        return request.size() >= end + 4 + length;
    }

    Answer m_answer;
    std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> m_context{nullptr, &SSL_CTX_free};
    std::uint16_t m_port = 0;
    int m_listener = listenOnLoopback(m_port);
    std::vector<std::thread> m_threads; // the acceptor's, until that has ended
    mutable std::mutex m_mutex;
    std::vector<std::string> m_requests; // guarded by m_mutex
    std::thread m_acceptor;
};
