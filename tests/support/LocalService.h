// A program of this user that answers at a port of this machine, for as long as the object lives.
#pragma once

#include <atomic>
#include <functional>
#include <mutex>
#include <netinet/in.h>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>
#include <utility>
#include <vector>

// Answers each HTTP request on a loopback port with the reply set last, and keeps what was asked.
// The port is open from construction, but callers wait in the queue until answerWith() starts the
// thread. It serves them one by one; the mutex guards the reply and the requests, which it shares
// with the test.
class LocalService
{
public:
    explicit LocalService(const std::string& reply) : LocalService() { answerWith(reply); }
    LocalService() // is silent until it knows what to answer
    {
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof place;
        bind(m_socket, reinterpret_cast<sockaddr*>(&place), size);
        listen(m_socket, 4);
        // The port was left at 0, so the system chose a free one; only now can it be read.
        getsockname(m_socket, reinterpret_cast<sockaddr*>(&place), &size);
        port = std::to_string(ntohs(place.sin_port));
    }
    ~LocalService()
    {
        // Wakes the thread from accept(), else join() would wait for ever. The socket is closed
        // only after the thread has stopped using it.
        shutdown(m_socket, SHUT_RDWR);
        if (m_thread.joinable())
            m_thread.join();
        close(m_socket);
    }

    // Since the last call, each as "PUT /path" with its headers and body.
    std::vector<std::string> requests()
    {
        const std::lock_guard lock(m_mutex);
        return std::exchange(m_requests, {});
    }
    void answerWith(const std::string& reply)
    {
        const std::lock_guard lock(m_mutex);
        m_reply = reply;
        // Only the first reply starts the thread; later ones just replace the text.
        if (!m_thread.joinable())
            m_thread = std::thread([this] { work(); });
    }

    std::string port;

private:
    void work()
    {
        for (int caller = 0; (caller = accept(m_socket, nullptr, nullptr)) >= 0; close(caller)) {
            const std::string request = readRequest(caller);
            // Locked only after reading, so a slow caller does not hold up requests().
            const std::lock_guard lock(m_mutex);
            m_requests.push_back(request);
            const std::string reply =
                "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " + std::to_string(m_reply.size()) +
                "\r\n\r\n" + m_reply;
            // With MSG_NOSIGNAL a caller that has hung up gives an error here, not a signal that
            // would end the test program.
            if (send(caller, reply.data(), reply.size(), MSG_NOSIGNAL) < 0)
                m_requests.back() += "\nhas gone";
        }
    }
    static std::string readRequest(int caller)
    {
        std::string request;
        char text[2000];
        for (std::size_t whole = 1; request.size() < whole;) {
            const ssize_t count = read(caller, text, sizeof text);
            if (count <= 0)
                break;
            request.append(text, static_cast<std::size_t>(count));
            const std::size_t end = request.find("\r\n\r\n"), length = request.find("Content-Length: ");
            // Until the blank line has come, one byte more than received is wanted, so reading
            // goes on. With that line at 60 and a Content-Length of 5, the whole is 60 + 4 + 5 =
            // 69 bytes.
            whole = end == request.npos ? request.size() + 1
                    : length < end      ? end + 4 + std::stoul(request.substr(length + 16))
                                        : end + 4;
        }
        return request;
    }

    const int m_socket = socket(AF_INET, SOCK_STREAM, 0);
    std::mutex m_mutex;
    std::string m_reply;
    std::vector<std::string> m_requests;
    std::thread m_thread;
};
