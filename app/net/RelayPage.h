#pragma once

#include <cstdint>
#include <functional>
#include <mutex>
#include <string>
#include <string_view>

/// What a viewer wants of the stream that a camera or its hub relays to him.
enum class RelayCommand { START = 1, KEEP = 2, STOP = 3 };

/// A page that plays the live stream of one camera, whichever way the stream comes.
class RelayPage {
public:
    /// What a message of the stream holds, as every way to the page numbers it.
    enum class StreamData : std::uint8_t { HEADER = 1, WHOLE_UNIT = 2, PIECE = 3 };

    // On the thread that received the data. The page can't go meanwhile.

    virtual int getCameraId() const = 0;
    /// The stream begins; its header is on the way to the main thread, its first units may be here before.
    virtual void expectStream() = 0;
    /// Encrypted bytes of the stream. A whole unit starts a new encryption chain, pieces go on with it.
    virtual void decryptStreamData(std::string_view data, StreamData kind) = 0;

    // On the main thread

    virtual void onStreamHeader(const std::string& header) = 0;
    /// Plays through the service if the page still waits for a way that has turned out to be closed.
    virtual void resumePlayByService() = 0;

protected:
    ~RelayPage() = default;
};

/// Where the playing page registers, so that the network's threads find it.
class RelayPageHolder {
public:
    using Call = std::function<void(RelayPage& page)>;

    /// Main thread. Null for none: a page takes itself out before it dies. Waits for the end of a call.
    void set(RelayPage* page);
    /// Main thread.
    RelayPage* get() const { return m_page; }

    /// Any thread. False without a page. `function` must not set another one.
    bool call(const Call& function);
    /// Likewise, if the page plays that camera.
    bool callFor(int cameraId, const Call& function);
    /// Any thread. Calls the page that is there then on the main thread, soon.
    void post(Call function);

private:
    std::mutex m_mutex;
    RelayPage* m_page = nullptr; // set by the main thread under m_mutex; other threads read it under m_mutex
};
