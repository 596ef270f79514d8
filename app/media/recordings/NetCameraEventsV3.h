#pragma once

#include "app/media/recordings/KnownRecordings.h"
#include "app/media/recordings/NetCameraFileV3.h"
#include "app/media/recordings/RangeDownloads.h"
#include "app/media/recordings/RecordedPicture.h"
#include "app/media/recordings/RecordingFileData.h"

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

/// A play list: reads recordings, wherever they lie, as one stream of units. The next file is opened before the present
/// one ends. Besides, it fetches single pictures for previews and thumbnails. Main thread only.
class NetCameraEventsV3 {
public:
    using FileList = std::shared_ptr<const RecordingList>;

    enum class ReadResult {
        FIRST_FRAME, // of a file: what `getCurrentFile` and its neighbours tell is new
        FRAME,
        WAITING,
        END, // of the last file, or nothing is being played
    };

    /// Never destroyed.
    static NetCameraEventsV3* getInstance();

    /// Of the camera whose recordings are read next; sources that exist keep theirs.
    void setFrameKey(const std::string& key) { m_frameKey = key; }

    /// Many times a second while anything is wanted: delivers what arrived from the network.
    void dispatchFinishedRequests();

    // Playing

    /// From a second of the file with this index on. With `fastStep` it reads only one picture for each so many
    /// seconds.
    void play(FileList files, std::size_t file, int second, int fastStep = 0);
    ReadResult readFrame(StreamFrame& frame);
    /// Ends playing and previews; thumbnails go on.
    void stop();

    // Of the unit that was read last, while playing goes on
    const RecordingFileData* getCurrentFile() const { return m_currentFile; }
    const std::shared_ptr<const StreamHeader>& getCurrentFileHeader() const { return m_currentHeader; }
    /// When it was recorded, in milliseconds since 1970.
    std::int64_t getCurrentTime() const { return m_currentTime; }

    // Single pictures. They come from `dispatchFinishedRequests`.

    /// For a user who looks for a moment: ends playing. While pictures are slow to come, older wishes give way to newer
    /// ones: not every call gets its answer.
    void showPreviewFrame(const RecordingFileData& recording, int second, RecordedPictureCallback onPicture);
    /// The picture of a moment of the recording, in milliseconds since 1970. False while another one is on its way: ask
    /// again later. No answer comes when the recording can't be read; give up after 15 seconds.
    bool loadThumbnail(const RecordingFileData& recording, std::int64_t moment, RecordedPictureCallback onPicture);

    /// Ends everything; no callback comes any more. For a page that leaves.
    void releaseAll();

private:
    /// A file of the list that is being read.
    struct OpenFile {
        std::size_t index = 0;
        std::unique_ptr<NetCameraFileV3> reader;
    };
    struct Preview {
        std::string baseUrl;
        std::string filePath;
        int second = 0;
        RecordedPictureCallback onPicture;
    };

    NetCameraEventsV3() = default;
    ~NetCameraEventsV3() = delete;

    RecordingSources getSources() { return {m_downloads, m_known, m_frameKey}; }
    /// The first file from `m_following` on that has an address.
    std::optional<OpenFile> openFollowing(int second = 0);
    /// In time, so that it has arrived when the present file ends.
    void openNext();
    bool isNextDue() const;
    void enterFile(const StreamFrame& first);
    void takeTime(const StreamFrame& frame);
    void startPreview();

    std::string m_frameKey;
    RangeDownloads m_downloads;
    KnownRecordings m_known;

    FileList m_files;
    int m_fastStep = 0;
    std::optional<OpenFile> m_present;
    std::optional<OpenFile> m_next;
    std::size_t m_following = 0; // index of the first file that has not been opened

    const RecordingFileData* m_currentFile = nullptr; // into m_files
    std::shared_ptr<const StreamHeader> m_currentHeader;
    std::int64_t m_currentTime = 0;
    std::uint32_t m_firstTimestamp = 0; // of the present file

    std::unique_ptr<NetCameraFileV3> m_preview;
    std::chrono::steady_clock::time_point m_previewStart;
    std::optional<Preview> m_nextPreview;
    std::unique_ptr<NetCameraFileV3> m_thumbnail;
};
