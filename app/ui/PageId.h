#pragma once

/// The pages of the main scene, for those who ask which one it shows. Pages.h has the ways to them.
enum class PageId {
    NONE,
    MENU, // in the left pane; all others are shown in the main pane

    HOME,
    LIVE_VIEW, // and recordings
    FIRMWARE_UPDATE,
    CAMERA_SETTINGS,
    CAMERA_EVENTS,
    ADD_CAMERA,
    ADD_IP_CAMERA,
    CAMERA_TEST,
    TV_BOX,

    SECURITY,
    EVENTS,
    NOTIFICATIONS,
    SCHEDULES,
    SCENES,
    TRIGGERS,
    CLOUD_STORAGE,
    PREFERENCES,
    ABOUT,

    USER_LIST,
    USER,
    NEW_USER,
    USER_PASSWORD,
    USER_DEVICES,

    HUB_EDITOR,
    ZWAVE_CONTROLLERS,
    ZWAVE_CONTROLLER,
    ZWAVE_ADD_DEVICE,
    ZWAVE_NEW_DEVICE,
    ZWAVE_REMOVE_DEVICE,
    ZWAVE_DEVICE,
    ZWAVE_DEVICE_SETTINGS,
    ZWAVE_DEVICE_CONFIGURATION,
};
