#include "app/phonecam/HubContral.h"

#include "engine/core/Log.h"

HubContral* HubContral::getInstance() {
    static HubContral instance;
    return &instance;
}

void HubContral::startP2PPlay() {
    engine::log("HubContral::startP2PPlay");
}

void HubContral::stopP2PPlay() {
    engine::log("HubContral::stopP2PPlay");
}

void HubContral::p2pPlayAck() {
    engine::log("HubContral::p2pPlayAck");
}

void HubContral::setMotionDetected(int /*cameraId*/) {}
