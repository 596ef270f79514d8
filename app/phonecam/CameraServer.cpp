#include "app/phonecam/CameraServer.h"

CameraServer* CameraServer::getInstance(int /*maximumReaderRate*/, int /*maximumStreamRate*/, RateCallback /*callback*/,
                                        void* /*userData*/) {
    static CameraServer instance;
    return &instance;
}
