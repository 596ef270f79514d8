#pragma once

#include <string>

/// A webcam that is plugged in for as long as this exists: one at a time. It answers what this program asks its driver,
/// and gives black pictures of one size. The file may begin with the name of its port.
class FakeWebcam {
public:
    FakeWebcam(std::string path, int width, int height);
    ~FakeWebcam();
    FakeWebcam(const FakeWebcam&) = delete;
    FakeWebcam& operator=(const FakeWebcam&) = delete;

    /// Until it is opened anew.
    void fallSilent();

private:
    const std::string m_path;
};
