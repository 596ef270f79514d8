#pragma once

#include "app/net/FrameCommands.h"

#include <json/json.h>

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <initializer_list>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

/// Steps for ServiceProcess::follow: how the servers answer a command from now on, and a frame that they send by
/// themselves. `members` are the step's others, as JSON text.
inline std::string answerTo(FrameCommand command, const std::string& members) {
    return R"({"do":"answer","command":)" + std::to_string(static_cast<int>(command)) + "," + members + "}";
}
inline std::string pushOf(FrameCommand command, const std::string& members) {
    return R"({"do":"push","command":)" + std::to_string(static_cast<int>(command)) + "," + members + "}";
}

/// The service's servers, played by tests/service for as long as this object lives. Each test process has them on a
/// loopback address of its own, with the ordinary ports, so tests run side by side: let `GatewayHost` and
/// `GatewayAddress` be `address()`.
///
/// Everything that the servers receive stands in the log, one JSON object each: "event" ("connected", "frame",
/// "keep-alive", "damaged", "refused", "closed"), "time" (steady_clock seconds), "server" ("gateway", "application"),
/// "connection" (a number); frames also have "command", "type", "encryption", "sequence", "source", "destination" and
/// the body as "text", as "body" when it is JSON, or as "hex".
class ServiceProcess {
public:
    using Entries = std::vector<Json::Value>;
    using Condition = std::function<bool(const Json::Value& entry)>;

    ServiceProcess() : m_address(ownAddress()) {
        std::array<int, 2> input{};
        std::array<int, 2> output{};
        if (::pipe2(input.data(), O_CLOEXEC) != 0 || ::pipe2(output.data(), O_CLOEXEC) != 0) {
            std::perror("pipe2");
            std::abort();
        }
        posix_spawn_file_actions_t files;
        posix_spawn_file_actions_init(&files);
        posix_spawn_file_actions_adddup2(&files, input[0], STDIN_FILENO);
        posix_spawn_file_actions_adddup2(&files, output[1], STDOUT_FILENO);
        // The system's Python is the one with the system's packages.
        std::string program = "/usr/bin/python3";
        std::string service = std::filesystem::path(std::getenv("BRINDLEMAR_RESOURCES")) / "../tests/service";
        std::string option = "--address";
        std::string address = m_address;
        const std::array<char*, 5> arguments{program.data(), service.data(), option.data(), address.data(), nullptr};
        if (::posix_spawn(&m_process, program.c_str(), &files, nullptr, arguments.data(), environ) != 0)
            m_process = -1;
        posix_spawn_file_actions_destroy(&files);
        ::close(input[0]);
        ::close(output[1]);
        m_input = ::fdopen(input[1], "w");
        m_reader = std::thread([this, log = ::fdopen(output[0], "r")] { readLog(log); });
        if (!waitFor([](const Json::Value& entry) { return entry["event"] == "listening"; })) {
            std::fprintf(stderr, "The stand-in for the service's servers did not start.\n");
            std::abort();
        }
    }

    ~ServiceProcess() {
        std::fclose(m_input); // which ends the process, and with it the log
        m_reader.join();
        ::waitpid(m_process, nullptr, 0);
    }

    ServiceProcess(const ServiceProcess&) = delete;
    ServiceProcess& operator=(const ServiceProcess&) = delete;

    const std::string& address() const { return m_address; }
    static constexpr std::uint16_t GATEWAY_PORT = 18004;
    static constexpr std::uint16_t APPLICATION_PORT = 18005;

    /// One step of a script, as JSON text; tests/service/script.py lists them. In force when this returns. Gives the
    /// number of connections that the step reached, or -1 for a step that the servers don't know.
    int follow(const std::string& step) {
        const auto isConfirmation = [](const Json::Value& entry) {
            return entry["event"] == "done" || entry["event"] == "not done";
        };
        const std::size_t confirmed = entries(isConfirmation).size();
        // The servers read line by line.
        std::string line = step;
        std::replace(line.begin(), line.end(), '\n', ' ');
        std::fprintf(m_input, "%s\n", line.c_str());
        std::fflush(m_input);
        if (!waitFor(isConfirmation, confirmed + 1))
            return -1;
        const Json::Value confirmation = entries(isConfirmation).back();
        if (confirmation["event"] == "not done") {
            std::fprintf(stderr, "%s", confirmation.toStyledString().c_str());
            return -1;
        }
        return confirmation["reached"].asInt();
    }

    /// What the log holds so far.
    Entries entries(const Condition& condition) const {
        const std::lock_guard lock(m_mutex);
        Entries result;
        std::copy_if(m_log.begin(), m_log.end(), std::back_inserter(result), condition);
        return result;
    }

    Entries frames(FrameCommand command) const { return entries(isFrame(command)); }

    static FrameCommand commandOf(const Json::Value& frame) { return FrameCommand(frame["command"].asUInt()); }

    /// The frames with one of these commands, in their order, each with the server that got it.
    std::vector<std::pair<std::string, FrameCommand>> requests(std::initializer_list<FrameCommand> commands) const {
        std::vector<std::pair<std::string, FrameCommand>> result;
        for (const Json::Value& frame : entries([](const Json::Value& entry) { return entry["event"] == "frame"; }))
            if (std::ranges::find(commands, commandOf(frame)) != commands.end())
                result.emplace_back(frame["server"].asString(), commandOf(frame));
        return result;
    }

    /// True once the log holds `count` such entries. `meanwhile` is called over and over on this thread: let it turn
    /// the client's main loop.
    bool waitFor(const Condition& condition, std::size_t count = 1, const std::function<void()>& meanwhile = nullptr,
                 std::chrono::milliseconds limit = std::chrono::seconds(20)) const {
        const auto end = std::chrono::steady_clock::now() + limit;
        std::size_t seen = 0;
        std::size_t found = 0;
        std::unique_lock lock(m_mutex);
        while (true) {
            for (; seen < m_log.size(); ++seen)
                found += condition(m_log[seen]) ? 1 : 0;
            if (found >= count)
                return true;
            if (m_hasEnded || std::chrono::steady_clock::now() >= end)
                return false;
            if (meanwhile) {
                lock.unlock();
                meanwhile();
                lock.lock();
            }
            const auto pause = meanwhile ? std::chrono::milliseconds(1) : limit;
            m_grown.wait_for(lock, pause, [&] { return m_hasEnded || m_log.size() > seen; });
        }
    }

    bool waitForFrame(FrameCommand command, std::size_t count = 1, const std::function<void()>& meanwhile = nullptr,
                      std::chrono::milliseconds limit = std::chrono::seconds(20)) const {
        return waitFor(isFrame(command), count, meanwhile, limit);
    }

private:
    static Condition isFrame(FrameCommand command) {
        return [command](const Json::Value& entry) { return entry["event"] == "frame" && commandOf(entry) == command; };
    }

    /// 127.64.0.0 and up, by the process id: no two living processes share one.
    static std::string ownAddress() {
        const auto id = static_cast<unsigned>(::getpid());
        return "127." + std::to_string(64 + (id >> 16 & 63)) + '.' + std::to_string(id >> 8 & 255) + '.' +
               std::to_string(id & 255);
    }

    void readLog(std::FILE* log) {
        const std::unique_ptr<Json::CharReader> parser(Json::CharReaderBuilder().newCharReader());
        char* line = nullptr;
        std::size_t capacity = 0;
        for (ssize_t length = 0; (length = ::getline(&line, &capacity, log)) > 0;) {
            Json::Value entry;
            parser->parse(line, line + length, &entry, nullptr);
            const std::lock_guard lock(m_mutex);
            m_log.push_back(std::move(entry));
            m_grown.notify_all();
        }
        std::free(line);
        std::fclose(log);
        const std::lock_guard lock(m_mutex);
        m_hasEnded = true;
        m_grown.notify_all();
    }

    std::string m_address;
    pid_t m_process = -1;
    std::FILE* m_input = nullptr;
    std::thread m_reader;

    mutable std::mutex m_mutex;
    mutable std::condition_variable m_grown;
    Entries m_log;
    bool m_hasEnded = false;
};
