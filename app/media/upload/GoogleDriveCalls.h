#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

// What the program asks of Google Drive. The calls wait for the network, and end soon after `isStopped` says so. The
// first argument is the access token.
//
// Texts are what was asked for, or "401" for a token that counts no more; empty for every other failure. Those that
// make something in Drive tell of every refusal with its code, "0" if it has none: they are empty without an answer.

/// Into a folder; gives the new file's id. "404" when the folder has gone.
std::string googleDriveUploadFile(const std::string& accessToken, const std::string& path, const std::string& folderId,
                                  const std::function<bool()>& isStopped);
/// Gives the folder's id.
std::string googleDriveCreateFolder(const std::string& accessToken, const std::string& name,
                                    const std::function<bool()>& isStopped);
/// The oldest files of a folder, 20 at the most, as the JSON of the reply: "items" with their "id".
std::string googleDriveListChildren(const std::string& accessToken, const std::string& folderId,
                                    const std::function<bool()>& isStopped);

/// In MiB; nothing when Drive doesn't tell.
std::optional<std::uint64_t> googleDriveGetFreeSpace(const std::string& accessToken,
                                                     const std::function<bool()>& isStopped);

/// -1 without an answer, 0 for an empty one, as a deletion has it; 200, or the code of Drive's error.
int googleDriveDeleteFile(const std::string& accessToken, const std::string& fileId,
                          const std::function<bool()>& isStopped);
