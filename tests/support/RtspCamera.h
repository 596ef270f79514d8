#pragma once

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

/// An RTSP camera on this machine, played by tests/support/rtsp-camera.
class RtspCamera {
public:
    /// See there for the arguments.
    explicit RtspCamera(std::vector<std::string> arguments) {
        int output[2] = {};
        if (::pipe2(output, O_CLOEXEC) != 0)
            std::abort();
        posix_spawn_file_actions_t files;
        posix_spawn_file_actions_init(&files);
        posix_spawn_file_actions_adddup2(&files, output[1], STDOUT_FILENO);
        arguments.insert(arguments.begin(),
                         std::filesystem::path(std::getenv("BRINDLEMAR_RESOURCES")) / "../tests/support/rtsp-camera");
        std::vector<char*> argv;
        for (std::string& argument : arguments)
            argv.push_back(argument.data());
        argv.push_back(nullptr);
        ::posix_spawn(&m_process, argv[0], &files, nullptr, argv.data(), environ);
        posix_spawn_file_actions_destroy(&files);
        ::close(output[1]);
        std::FILE* port = ::fdopen(output[0], "r");
        if (std::fscanf(port, "%d", &m_port) != 1)
            std::fprintf(stderr, "The camera did not start.\n");
        std::fclose(port);
    }
    ~RtspCamera() {
        ::kill(m_process, SIGKILL);
        ::waitpid(m_process, nullptr, 0);
    }
    RtspCamera(const RtspCamera&) = delete;
    RtspCamera& operator=(const RtspCamera&) = delete;

    /// `credentials` end with "@", or are empty.
    std::string url(const std::string& credentials = {}) const {
        return "rtsp://" + credentials + "127.0.0.1:" + std::to_string(m_port) + "/live";
    }

    /// Keeps its connections from now on, and sends nothing.
    void freeze() const { ::kill(m_process, SIGSTOP); }

private:
    pid_t m_process = 0;
    int m_port = 0;
};
