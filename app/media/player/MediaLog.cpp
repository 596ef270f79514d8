#include "app/media/player/MediaLog.h"

#include "app/foundation/LoggedAddress.h"
#include "engine/core/Log.h"

#include <cstdarg>
#include <mutex>

extern "C" {
#include <libavutil/error.h>
#include <libavutil/log.h>
}

namespace {

void logError(void* context, int level, const char* format, va_list arguments) {
    if (level > AV_LOG_ERROR)
        return;
    static std::mutex mutex;
    static std::string line;
    static std::string lastLine;
    static int atLineStart = 1;

    char text[1024];
    const std::lock_guard lock(mutex);
    av_log_format_line2(context, level, format, arguments, text, sizeof text, &atLineStart);
    line += text;
    if (!line.ends_with('\n'))
        return;
    line.pop_back();
    if (line != lastLine) // damaged streams say the same over and over
        engine::log("%s", hideCredentials(line).c_str());
    lastLine.swap(line);
    line.clear();
}

} // namespace

std::string describeMediaError(int error) {
    char text[AV_ERROR_MAX_STRING_SIZE] = {};
    return av_make_error_string(text, sizeof text, error);
}

void logMediaErrors() {
    av_log_set_callback(logError);
}
