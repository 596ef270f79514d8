#pragma once

#include "app/media/recordings/RecordedPicture.h"
#include "app/media/recordings/RecordingFileData.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

class NetCameraFileV3;
class RangeDownloads;

/// Reads recordings, wherever they lie, as one stream of units: the next file is opened before the present one ends.
/// Besides, it fetches single pictures for previews and thumbnails. Main thread only.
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
    void setFrameKey(const std::string& key);

    /// Many times a second while anything is wanted: delivers what arrived from the network.
    void dispatchFinishedRequests();

    // Playing

    /// From a second of the file with this index on. With `fastStep` it reads only one picture for each so many seconds.
    void play(FileList files, std::size_t file, int second, int fastStep = 0);
    ReadResult readFrame(StreamFrame& frame);
    /// Goes on with the next file. False after the last one.
    bool nextFile();
    /// Ends playing and previews; thumbnails go on.
    void stop();

    /// Of the unit that was read last; null before the first.
    const RecordingFileData* getCurrentFile() const;
    std::shared_ptr<const StreamHeader> getCurrentFileHeader() const;
    /// When the unit that was read last was recorded, in milliseconds since 1970.
    std::int64_t getCurrentTime() const;

    // Single pictures

    /// For a user who looks for a moment: ends playing, and drops older wishes that nobody has begun to fulfil. Not every
    /// call gets its answer.
    void showPreviewFrame(FileList files, std::size_t file, int second, RecordedPictureCallback onPicture);
    /// The picture of a moment of the recording, in milliseconds since 1970. False while another one is on its way: ask
    /// again later. The answer may come within the call. It never comes when the recording can't be read; give up after
    /// 15 seconds.
    bool loadThumbnail(const RecordingFileData& recording, std::int64_t moment, RecordedPictureCallback onPicture);

    /// Ends everything; no callback comes any more. For a page that leaves.
    void releaseAll();

private:
    NetCameraEventsV3();
    ~NetCameraEventsV3() = delete;
};
