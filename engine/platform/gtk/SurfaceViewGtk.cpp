#include "engine/platform/gtk/SurfaceViewGtk.h"

#include "engine/core/DesktopKeys.h"
#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/Log.h"
#include "engine/core/Touch.h"
#include "engine/platform/gtk/NativeTextFieldGtk.h"
#include "engine/platform/gtk/WebKitModule.h"
#include "engine/renderer/FrameDigest.h"

#include <cmath>
#include <optional>
#include <utility>

namespace engine {

namespace {

constexpr float POINTS_FACTOR = 2.5f; // what GTK's lists take a touchpad's points times

SurfaceViewGtk* toSurface(gpointer data) {
    return static_cast<SurfaceViewGtk*>(data);
}

std::optional<EventKeyboard::KeyCode> toScreenKey(guint key) {
    switch (key) {
    case GDK_KEY_Escape:
        return EventKeyboard::KeyCode::BACK;
    case GDK_KEY_Menu:
    case GDK_KEY_F10:
        return EventKeyboard::KeyCode::MENU;
    case GDK_KEY_Tab:
        return EventKeyboard::KeyCode::TAB;
    case GDK_KEY_ISO_Left_Tab:
        return EventKeyboard::KeyCode::BACK_TAB;
    case GDK_KEY_Left:
    case GDK_KEY_KP_Left:
        return EventKeyboard::KeyCode::LEFT;
    case GDK_KEY_Right:
    case GDK_KEY_KP_Right:
        return EventKeyboard::KeyCode::RIGHT;
    case GDK_KEY_Up:
    case GDK_KEY_KP_Up:
        return EventKeyboard::KeyCode::UP;
    case GDK_KEY_Down:
    case GDK_KEY_KP_Down:
        return EventKeyboard::KeyCode::DOWN;
    case GDK_KEY_Return:
    case GDK_KEY_KP_Enter:
        return EventKeyboard::KeyCode::ENTER;
    case GDK_KEY_space:
        return EventKeyboard::KeyCode::SPACE;
    case GDK_KEY_Page_Up:
    case GDK_KEY_KP_Page_Up:
        return desktop_keys::PAGE_UP;
    case GDK_KEY_Page_Down:
    case GDK_KEY_KP_Page_Down:
        return desktop_keys::PAGE_DOWN;
    case GDK_KEY_Home:
    case GDK_KEY_KP_Home:
        return desktop_keys::HOME;
    case GDK_KEY_End:
    case GDK_KEY_KP_End:
        return desktop_keys::END;
    case GDK_KEY_F11:
        return desktop_keys::FULL_SCREEN;
    default:
        return std::nullopt;
    }
}

} // namespace

std::unique_ptr<SurfaceViewGtk> SurfaceViewGtk::create(GtkWindow* window, const Size& wantedSize) {
    PictureArea::chooseDrawing(gtk_widget_get_display(GTK_WIDGET(window)));
    auto frame = std::make_unique<SlidingFrame>(window, wantedSize);
    gtk_window_present(window);
    while (frame->getSize().width == 0)
        g_main_context_iteration(nullptr, true);
    std::unique_ptr<SurfaceViewGtk> surface(new SurfaceViewGtk(window, std::move(frame)));
    if (!surface->createRenderer())
        return nullptr;
    surface->m_picture->show(*surface->getRenderer(), FrameDigest::WHOLE_PICTURE);
    return surface;
}

SurfaceViewGtk::SurfaceViewGtk(GtkWindow* window, std::unique_ptr<SlidingFrame> frame)
    : SurfaceView(frame->getSize(), static_cast<float>(gtk_widget_get_scale_factor(GTK_WIDGET(window)))),
      m_window(window),
      m_frame(std::move(frame)),
      m_container(GTK_FIXED(gtk_fixed_new())),
      m_picture(PictureArea::create(window,
                                    [this] {
                                        ++m_shownFrames;
                                        m_isPictureShown = true;
                                    })),
      m_area(m_picture->getWidget()) {
    gtk_widget_set_focusable(m_area, true);
    gtk_widget_set_size_request(m_area, static_cast<int>(getSize().width), static_cast<int>(getSize().height));
    gtk_fixed_put(m_container, m_area, 0, 0);
    m_frame->setChild(GTK_WIDGET(m_container)); // the window is on the screen: this makes the GL context

    GtkEventController* events = gtk_event_controller_legacy_new();
    g_signal_connect(events, "event", G_CALLBACK(+[](GtkEventControllerLegacy*, GdkEvent* event, gpointer self) {
                         return gboolean(toSurface(self)->handleEvent(event));
                     }),
                     this);
    gtk_widget_add_controller(m_area, events);

    // When the fingers go on elsewhere, nobody says that they were lifted.
    g_signal_connect_swapped(m_area, "unmap", G_CALLBACK(+[](gpointer self) {
                                 toSurface(self)->cancelTouches();
                                 toSurface(self)->m_isPictureShown = false;
                             }),
                             this);
    g_signal_connect(m_window, "notify::is-active", G_CALLBACK(+[](GtkWindow* window, GParamSpec*, gpointer self) {
                         if (!gtk_window_is_active(window)) {
                             toSurface(self)->cancelTouches();
                             toSurface(self)->m_pressedKey = 0;
                             toSurface(self)->m_heldKeys.clear();
                         }
                     }),
                     this);

    // After the text fields' own handlers: they know that they are edited before the keyboard comes.
    g_signal_connect_data(m_window, "notify::focus-widget", G_CALLBACK(+[](GtkWindow*, GParamSpec*, gpointer self) {
                              toSurface(self)->updateKeyboard();
                          }),
                          this, nullptr, G_CONNECT_AFTER);
    createTextInput();
    createAllKeys();
    createScreenKeys();
    createScrolling();
}

SurfaceViewGtk::~SurfaceViewGtk() {
    for (gpointer source : {gpointer(m_window), gpointer(m_area), gpointer(m_inputMethod), gpointer(m_allKeys),
                            gpointer(m_screenKeys), gpointer(m_scrolling)})
        g_signal_handlers_disconnect_by_data(source, this);
    if (getRenderer())
        destroyRenderer();
    gtk_event_controller_key_set_im_context(GTK_EVENT_CONTROLLER_KEY(m_keyController), nullptr);
    gtk_im_context_set_client_widget(m_inputMethod, nullptr);
    g_object_unref(m_inputMethod);
    m_frame.reset();
    gtk_window_destroy(m_window);
}

void SurfaceViewGtk::swapBuffers() {
    if (FrameDigest::isUnchanged() && m_isPictureShown) {
        ++m_shownFrames;
        return;
    }
    m_isPictureShown = false;
    m_picture->show(*getRenderer(), FrameDigest::getChangedArea());
}

bool SurfaceViewGtk::isShown() const {
    if (!gtk_widget_get_mapped(m_area))
        return false;
    GdkSurface* window = gtk_native_get_surface(GTK_NATIVE(m_window));
    return !(gdk_toplevel_get_state(GDK_TOPLEVEL(window)) & GDK_TOPLEVEL_STATE_MINIMIZED);
}

void SurfaceViewGtk::followWindow() {
    const SlidingFrame::Area shown = m_frame->getShownArea();
    const int density = gtk_widget_get_scale_factor(m_area);
    if (!isShown() || (shown.width * density == getWidth() && shown.height * density == getHeight()))
        return;
    // Within the container, which is scaled, the area takes the scale back: its points are the window's.
    gtk_widget_set_size_request(m_area, shown.width, shown.height);
    GskTransform* transform = gsk_transform_scale(nullptr, getSize().width / static_cast<float>(shown.width),
                                                  getSize().height / static_cast<float>(shown.height));
    gtk_fixed_set_child_transform(m_container, m_area, transform);
    gsk_transform_unref(transform);
    setResolution(shown.width * density, shown.height * density);
}

void SurfaceViewGtk::moveUp(float offset, float duration) {
    m_frame->slideUp(offset, duration);
}

std::optional<Vec2> SurfaceViewGtk::findPoint(GdkEvent* event) const {
    double x = 0;
    double y = 0;
    if (!gdk_event_get_position(event, &x, &y)) {
        // The wheel's events have none, but their pointer has.
        GdkSeat* seat = gdk_event_get_seat(event);
        GdkDevice* pointer = seat ? gdk_seat_get_pointer(seat) : nullptr;
        if (!pointer || !gdk_surface_get_device_position(gdk_event_get_surface(event), pointer, &x, &y, nullptr))
            return std::nullopt;
    }
    // The event counts from the corner of the surface, which may have a shadow around the window.
    double shadowX = 0;
    double shadowY = 0;
    gtk_native_get_surface_transform(GTK_NATIVE(m_window), &shadowX, &shadowY);
    const graphene_point_t inWindow = {static_cast<float>(x - shadowX), static_cast<float>(y - shadowY)};
    graphene_point_t onSurface;
    if (!gtk_widget_compute_point(GTK_WIDGET(m_window), GTK_WIDGET(m_container), &inWindow, &onSurface))
        return std::nullopt;
    return Vec2(onSurface.x, onSurface.y);
}

void SurfaceViewGtk::createScrolling() {
    m_scrolling = gtk_event_controller_scroll_new(
        GtkEventControllerScrollFlags(GTK_EVENT_CONTROLLER_SCROLL_BOTH_AXES | GTK_EVENT_CONTROLLER_SCROLL_KINETIC));
    g_signal_connect(m_scrolling, "scroll",
                     G_CALLBACK(+[](GtkEventControllerScroll*, double x, double y, gpointer self) -> gboolean {
                         toSurface(self)->handleScroll(x, y, EventScroll::Kind::WHEEL);
                         return true;
                     }),
                     this);
    g_signal_connect(m_scrolling, "decelerate",
                     G_CALLBACK(+[](GtkEventControllerScroll*, double x, double y, gpointer self) {
                         toSurface(self)->handleScroll(x, y, EventScroll::Kind::RELEASED);
                     }),
                     this);
    gtk_widget_add_controller(GTK_WIDGET(m_container), m_scrolling);
}

void SurfaceViewGtk::handleScroll(double x, double y, EventScroll::Kind kind) {
    GdkEvent* event = gtk_event_controller_get_current_event(m_scrolling);
    if (event)
        m_scrolledPoint = findPoint(event).value_or(m_scrolledPoint);
    GdkDevice* device = event ? gdk_event_get_device(event) : nullptr;
    if (kind == EventScroll::Kind::WHEEL && device && gdk_device_get_source(device) == GDK_SOURCE_TOUCHPAD)
        kind = EventScroll::Kind::FINGERS;
    Vec2 way(static_cast<float>(x), static_cast<float>(y));
    // Some touchpads count in points, of which a list goes this many for each notch.
    if (gtk_event_controller_scroll_get_unit(GTK_EVENT_CONTROLLER_SCROLL(m_scrolling)) == GDK_SCROLL_UNIT_SURFACE)
        way = way * (POINTS_FACTOR / std::pow(getSize().height, 2.0f / 3));
    scrolled(kind, m_scrolledPoint, way);
}

bool SurfaceViewGtk::handleEvent(GdkEvent* event) {
    const GdkEventType type = gdk_event_get_event_type(event);
    if (type == GDK_GRAB_BROKEN) {
        cancelTouches();
        return false;
    }

    const std::optional<Vec2> found = findPoint(event);
    if (!found)
        return false;
    const Vec2& point = *found;
    // Never null, which stands for the mouse, when it is a finger.
    const auto sequence = reinterpret_cast<std::intptr_t>(gdk_event_get_event_sequence(event));
    switch (type) {
    case GDK_TOUCH_BEGIN:
        touchBegan(sequence, point);
        return true;
    case GDK_TOUCH_UPDATE:
        touchMoved(sequence, point);
        return true;
    case GDK_TOUCH_END:
        touchEnded(sequence, point);
        return true;
    case GDK_TOUCH_CANCEL:
        touchCancelled(sequence);
        return true;
    case GDK_BUTTON_PRESS:
        if (gdk_button_event_get_button(event) != GDK_BUTTON_PRIMARY)
            return false;
        touchBegan(Touch::MOUSE_ID, point);
        return true;
    case GDK_MOTION_NOTIFY:
        touchMoved(Touch::MOUSE_ID, point); // if the button is down
        return true;
    case GDK_BUTTON_RELEASE:
        if (gdk_button_event_get_button(event) != GDK_BUTTON_PRIMARY)
            return false;
        touchEnded(Touch::MOUSE_ID, point);
        return true;
    default:
        return false;
    }
}

void SurfaceViewGtk::createTextInput() {
    m_inputMethod = gtk_im_multicontext_new();
    gtk_im_context_set_client_widget(m_inputMethod, m_area);
    g_signal_connect(
        m_inputMethod, "commit",
        G_CALLBACK(+[](GtkIMContext*, const char* text, gpointer self) { toSurface(self)->insertText(text); }), this);
    g_signal_connect(m_inputMethod, "preedit-changed", G_CALLBACK(+[](GtkIMContext* inputMethod, gpointer self) {
                         char* text = nullptr;
                         gtk_im_context_get_preedit_string(inputMethod, &text, nullptr, nullptr);
                         toSurface(self)->setMarkedText(text);
                         g_free(text);
                     }),
                     this);

    m_keyController = gtk_event_controller_key_new();
    g_signal_connect(m_keyController, "key-pressed",
                     G_CALLBACK(+[](GtkEventControllerKey*, guint key, guint, GdkModifierType, gpointer self) {
                         return gboolean(toSurface(self)->handleTypedKey(key));
                     }),
                     this);
    gtk_widget_add_controller(m_area, m_keyController);
}

bool SurfaceViewGtk::handleTypedKey(guint key) {
    if (!m_takesText)
        return false;
    switch (key) {
    case GDK_KEY_BackSpace:
        deleteBackward();
        return true;
    case GDK_KEY_Return:
    case GDK_KEY_KP_Enter:
        insertText("\n");
        return true;
    default:
        return false;
    }
}

void SurfaceViewGtk::createAllKeys() {
    m_allKeys = gtk_event_controller_key_new();
    gtk_event_controller_set_propagation_phase(m_allKeys, GTK_PHASE_CAPTURE);
    g_signal_connect(m_allKeys, "key-pressed",
                     G_CALLBACK(+[](GtkEventControllerKey*, guint key, guint, GdkModifierType, gpointer self) {
                         return gboolean(toSurface(self)->isHeldReturn(key));
                     }),
                     this);
    g_signal_connect_swapped(m_allKeys, "key-released",
                             G_CALLBACK(+[](gpointer self) { toSurface(self)->m_pressedKey = 0; }), this);
    gtk_widget_add_controller(GTK_WIDGET(m_window), m_allKeys);
}

bool SurfaceViewGtk::isHeldReturn(guint key) {
    const bool isHeld = std::exchange(m_pressedKey, key) == key;
    if (!isHeld || (key != GDK_KEY_Return && key != GDK_KEY_KP_Enter))
        return false;
    GtkWidget* focus = gtk_window_get_focus(m_window); // web pages have their own use for held keys
    return !focus || focus == GTK_WIDGET(m_area) || isTextFieldFocused();
}

void SurfaceViewGtk::createScreenKeys() {
    m_screenKeys = gtk_event_controller_key_new();
    g_signal_connect(m_screenKeys, "key-pressed",
                     G_CALLBACK(+[](GtkEventControllerKey*, guint key, guint, GdkModifierType, gpointer self) {
                         toSurface(self)->m_heldKeys.insert(key);
                         const auto screenKey = toScreenKey(key);
                         if (screenKey && screenKey != desktop_keys::FULL_SCREEN)
                             toSurface(self)->keyPressed(*screenKey);
                         return gboolean(screenKey.has_value());
                     }),
                     this);
    g_signal_connect(m_screenKeys, "key-released",
                     G_CALLBACK(+[](GtkEventControllerKey*, guint key, guint, GdkModifierType, gpointer self) {
                         toSurface(self)->releaseScreenKey(key);
                     }),
                     this);
    gtk_widget_add_controller(GTK_WIDGET(m_window), m_screenKeys);
}

void SurfaceViewGtk::releaseScreenKey(guint key) {
    // The press may have closed a dialog of its own.
    const auto screenKey = toScreenKey(key);
    if (m_heldKeys.erase(key) == 0 || !screenKey)
        return;
    if (*screenKey != desktop_keys::FULL_SCREEN) {
        keyReleased(*screenKey);
        return;
    }
    makeCurrent();
    EventKeyboard event(*screenKey, false);
    Director::getInstance()->getEventDispatcher()->dispatchEvent(&event);
    if (!event.isStopped())
        m_frame->toggleFullScreen();
}

void SurfaceViewGtk::setKeyboardVisible(bool visible) {
    if (visible == m_takesText)
        return;
    m_takesText = visible;
    auto* keyController = GTK_EVENT_CONTROLLER_KEY(m_keyController);
    if (visible) {
        gtk_event_controller_key_set_im_context(keyController, m_inputMethod);
        gtk_widget_grab_focus(m_area);
        gtk_im_context_focus_in(m_inputMethod);
    } else {
        unmarkText();
        gtk_im_context_focus_out(m_inputMethod);
        gtk_event_controller_key_set_im_context(keyController, nullptr);
    }
    updateKeyboard();
}

std::unique_ptr<NativeTextField> SurfaceViewGtk::createTextField(NativeTextField::Listener& listener) {
    return std::make_unique<NativeTextFieldGtk>(listener, m_window, m_container);
}

std::unique_ptr<NativeWebView> SurfaceViewGtk::createWebView(NativeWebView::Listener& listener) {
    return WebKitModule::getInstance().createView(listener, m_container);
}

bool SurfaceViewGtk::isTextFieldFocused() const {
    GtkWidget* focus = gtk_window_get_focus(m_window);
    GtkWidget* field = focus ? gtk_widget_get_ancestor(focus, GTK_TYPE_TEXT) : nullptr; // the widget itself counts too
    return field && gtk_widget_is_ancestor(field, GTK_WIDGET(m_container));
}

void SurfaceViewGtk::updateKeyboard() {
    if (m_takesText && gtk_window_get_focus(m_window) != m_area) {
        setKeyboardVisible(false); // comes back here
        return;
    }
    setKeyboardShown(m_takesText || isTextFieldFocused());
}

void SurfaceViewGtk::resignTextField() {
    if (isTextFieldFocused())
        gtk_widget_grab_focus(m_area);
}

} // namespace engine
