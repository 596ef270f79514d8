#pragma once

#include "engine/core/Log.h"

#include <atomic>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace engine {

/// What a debugging client may ask of the running program: a table of commands, and the log while the client wants it.
/// It lives as long as the director. It opens no connection itself.
class Console final : public LogSink {
public:
    struct Command {
        std::string help;
        /// Takes the client's socket and all that follows the command's name. Any thread: what belongs to the main
        /// thread is done there, and answered from there, in a later frame.
        std::function<void(int client, const std::string& argument)> handler;
    };

    Console();
    ~Console();
    Console(const Console&) = delete;
    Console& operator=(const Console&) = delete;

    /// By name.
    const std::map<std::string, Command>& getCommands() const { return m_commands; }

    /// Whether log messages are kept from now on; off at first. Any thread.
    void setSendDebugStrings(bool send) { m_sendDebugStrings = send; }

    /// Hands over the messages kept so far. Any thread.
    std::vector<std::string> takeDebugStrings();

    void log(const char* message) override;

private:
    static void commandAllocator(int client, const std::string& argument);
    static void commandConfig(int client, const std::string& argument);
    void commandDebugMessages(int client, const std::string& argument);
    static void commandDirector(int client, const std::string& argument);
    static void commandExit(int client, const std::string& argument);
    static void commandFileUtils(int client, const std::string& argument);
    static void commandFps(int client, const std::string& argument);
    void commandHelp(int client, const std::string& argument) const;
    static void commandProjection(int client, const std::string& argument);
    static void commandResolution(int client, const std::string& argument);
    static void commandSceneGraph(int client, const std::string& argument);
    static void commandTextures(int client, const std::string& argument);
    static void commandTouch(int client, const std::string& argument);
    /// Reads the file's name and contents from the client.
    static void commandUpload(int client);
    static void commandVersion(int client, const std::string& argument);

    const std::map<std::string, Command> m_commands;

    std::atomic<bool> m_sendDebugStrings = false;
    std::mutex m_debugStringsMutex;
    std::vector<std::string> m_debugStrings; // guarded by m_debugStringsMutex
};

} // namespace engine
