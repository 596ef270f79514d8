#include "engine/platform/gtk/NativeTextFieldGtk.h"

#include "engine/platform/gtk/GLContextKeeper.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <sstream>
#include <utility>

namespace engine {

namespace {

/// Points at each end that belong to the frame around the box: a long text is cut there.
constexpr int FRAME_LINE = 2;

NativeTextFieldGtk* toField(gpointer data) {
    return static_cast<NativeTextFieldGtk*>(data);
}

GtkInputPurpose toPurpose(NativeTextField::InputMode mode) {
    using InputMode = NativeTextField::InputMode;
    switch (mode) {
    case InputMode::EMAIL_ADDRESS:
        return GTK_INPUT_PURPOSE_EMAIL;
    case InputMode::NUMERIC:
    case InputMode::DECIMAL:
        return GTK_INPUT_PURPOSE_NUMBER;
    case InputMode::PHONE_NUMBER:
        return GTK_INPUT_PURPOSE_PHONE;
    case InputMode::URL:
        return GTK_INPUT_PURPOSE_URL;
    default:
        return GTK_INPUT_PURPOSE_FREE_FORM;
    }
}

/// As wide as the engine's own text, whose letters don't follow the pixels.
void stopRoundingLetters(GtkWidget* text) {
    cairo_font_options_t* options = cairo_font_options_create();
    cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
    gtk_widget_set_font_options(text, options);
    cairo_font_options_destroy(options);
    pango_context_set_round_glyph_positions(gtk_widget_get_pango_context(text), false);
}

/// The tap that opened the field went to the picture, but GNOME shows its on-screen keyboard only once GTK itself has
/// seen a tap in the field. What waits for it has a name; where it hasn't, a second tap is needed.
void countAsTapped(GtkWidget* text) {
    GListModel* controllers = gtk_widget_observe_controllers(text);
    for (guint i = 0; i < g_list_model_get_n_items(controllers); ++i) {
        auto* controller = static_cast<GtkEventController*>(g_list_model_get_item(controllers, i));
        if (GTK_IS_GESTURE_CLICK(controller) &&
            g_strcmp0(gtk_event_controller_get_name(controller), "wayland-im-context-click") == 0)
            for (const char* signal : {"pressed", "released"})
                g_signal_emit_by_name(controller, signal, 1, 0.0, 0.0);
        g_object_unref(controller);
    }
    g_object_unref(controllers);
}

std::string quoteForCss(const std::string& text) {
    std::string quoted = "\"";
    for (const char letter : text) {
        if (letter == '"' || letter == '\\')
            quoted += '\\';
        if (static_cast<unsigned char>(letter) >= ' ')
            quoted += letter;
    }
    return quoted + '"';
}

} // namespace

NativeTextFieldGtk::NativeTextFieldGtk(Listener& listener, GtkWindow* window, GtkFixed* container)
    : NativeTextField(listener),
      m_window(GTK_WINDOW(g_object_ref(window))),
      m_container(GTK_FIXED(g_object_ref(container))),
      m_text(GTK_TEXT(g_object_ref_sink(gtk_text_new()))),
      m_style(gtk_css_provider_new()) {
    GtkWidget* text = GTK_WIDGET(m_text);
    gtk_style_context_add_provider(gtk_widget_get_style_context(text), GTK_STYLE_PROVIDER(m_style),
                                   GTK_STYLE_PROVIDER_PRIORITY_APPLICATION);
    stopRoundingLetters(text);
    gtk_editable_set_width_chars(GTK_EDITABLE(m_text), 0); // may be as narrow as it is told
    gtk_text_set_input_hints(m_text, GTK_INPUT_HINT_NO_SPELLCHECK);
    gtk_widget_set_visible(text, false);
    // In a frame of its own: GTK places the menu for fingers wrongly when the text isn't in its parent's corner.
    GtkWidget* frame = gtk_box_new(GTK_ORIENTATION_HORIZONTAL, 0);
    gtk_box_append(GTK_BOX(frame), text);
    gtk_fixed_put(m_container, frame, 0, 0);

    const auto announceChange = +[](gpointer data) {
        if (auto* self = toField(data); !self->m_isWriting)
            self->contentWillChange();
    };
    g_signal_connect_swapped(m_text, "insert-text", G_CALLBACK(announceChange), this);
    g_signal_connect_swapped(m_text, "delete-text", G_CALLBACK(announceChange), this);
    g_signal_connect_swapped(m_text, "changed", G_CALLBACK(+[](gpointer self) { toField(self)->finishChangeSoon(); }),
                             this);
    g_signal_connect_swapped(m_text, "activate", G_CALLBACK(+[](gpointer self) { toField(self)->announceReturn(); }),
                             this);
    g_signal_connect_swapped(m_window, "notify::focus-widget",
                             G_CALLBACK(+[](gpointer self) { toField(self)->followFocus(); }), this);

    // On its way up from the text: an input method may have use for the key.
    m_keys = gtk_event_controller_key_new();
    g_signal_connect(m_keys, "key-pressed",
                     G_CALLBACK(+[](GtkEventControllerKey*, guint key, guint, GdkModifierType modifiers,
                                    gpointer self) { return gboolean(toField(self)->handleKey(key, modifiers)); }),
                     this);
    gtk_widget_add_controller(text, m_keys);
}

NativeTextFieldGtk::~NativeTextFieldGtk() {
    const GLContextKeeper context; // from the field's menu
    gtk_widget_remove_controller(GTK_WIDGET(m_text), m_keys);
    g_signal_handlers_disconnect_by_data(m_text, this);
    g_signal_handlers_disconnect_by_data(m_window, this);
    cancelFinishChange();
    close();
    if (GtkWidget* frame = gtk_widget_get_parent(GTK_WIDGET(m_text))) // the container may be gone
        gtk_fixed_remove(m_container, frame);
    for (gpointer object : {gpointer(m_text), gpointer(m_style), gpointer(m_container), gpointer(m_window)})
        g_object_unref(object);
}

void NativeTextFieldGtk::setFrame(const Rect& frame, float margin) {
    m_frame = frame;
    if (const int points = static_cast<int>(std::lround(margin)); points != m_margin) {
        m_margin = points;
        applyStyle();
    }
    place();
}

void NativeTextFieldGtk::place() {
    GtkWidget* frame = gtk_widget_get_parent(GTK_WIDGET(m_text));
    if (!frame)
        return;
    // A font that is too high for the frame sticks out of it on both sides.
    int fontHeight = 0;
    gtk_widget_set_size_request(GTK_WIDGET(m_text), -1, -1);
    gtk_widget_measure(GTK_WIDGET(m_text), GTK_ORIENTATION_VERTICAL, -1, &fontHeight, nullptr, nullptr, nullptr);
    const float excess = std::max(static_cast<float>(fontHeight) - m_frame.size.height, 0.0f);
    gtk_widget_set_size_request(GTK_WIDGET(m_text), static_cast<int>(std::lround(m_frame.size.width)),
                                static_cast<int>(std::lround(m_frame.size.height)));
    gtk_fixed_move(m_container, frame, m_frame.origin.x, m_frame.origin.y - excess / 2);
}

void NativeTextFieldGtk::setFont(const std::string& family, float size) {
    m_fontFamily = std::filesystem::path(family).stem().string(); // it may be that of a font file
    m_fontSize = std::max(size, 1.0f);
    applyStyle();
    place();
}

void NativeTextFieldGtk::setTextColor(const Color4B& color) {
    m_textColor = color;
    applyStyle();
}

void NativeTextFieldGtk::applyStyle() {
    const std::string family = m_fontFamily.empty() ? "sans-serif" : quoteForCss(m_fontFamily);
    char color[10];
    g_snprintf(color, sizeof color, "#%02x%02x%02x%02x", m_textColor.r, m_textColor.g, m_textColor.b, m_textColor.a);
    const int line = std::min(m_margin, FRAME_LINE);
    std::ostringstream style;
    style << "text { all: unset; caret-color: " << color << "; color: " << color << "; font: " << m_fontSize << "px "
          << family << "; border: 0 solid transparent; border-width: 0 " << line << "px; padding: 0 " << m_margin - line
          << "px; } text > selection { background: #2f6fed; color: white; }";
    gtk_css_provider_load_from_data(m_style, style.str().c_str(), -1);
}

void NativeTextFieldGtk::setPlaceholder(const std::string& placeholder) {
    gtk_text_set_placeholder_text(m_text, placeholder.c_str());
    // It must not look typed, and has no style of its own outside of GTK's entries.
    for (GtkWidget* child = gtk_widget_get_first_child(GTK_WIDGET(m_text)); child;
         child = gtk_widget_get_next_sibling(child))
        if (g_str_equal(gtk_widget_get_css_name(child), "placeholder"))
            gtk_widget_set_opacity(child, 0.5);
}

void NativeTextFieldGtk::setInputMode(InputMode mode) {
    if (!m_isPassword)
        gtk_text_set_input_purpose(m_text, toPurpose(mode));
}

void NativeTextFieldGtk::setInputFlag(InputFlag flag) {
    const auto replaceHints = [this](int removed, int added) {
        gtk_text_set_input_hints(m_text, GtkInputHints((gtk_text_get_input_hints(m_text) & ~removed) | added));
    };
    constexpr int CAPITALS =
        GTK_INPUT_HINT_UPPERCASE_WORDS | GTK_INPUT_HINT_UPPERCASE_SENTENCES | GTK_INPUT_HINT_UPPERCASE_CHARS;
    switch (flag) {
    case InputFlag::PASSWORD:
        if (!std::exchange(m_isPassword, true)) {
            const Content content = readContent();
            GtkEntryBuffer* buffer = gtk_password_entry_buffer_new(); // in memory that isn't written to the disk
            gtk_text_set_buffer(m_text, buffer);
            g_object_unref(buffer);
            gtk_text_set_visibility(m_text, false);
            gtk_text_set_input_purpose(m_text, GTK_INPUT_PURPOSE_PASSWORD);
            writeContent(content);
        }
        break;
    case InputFlag::SENSITIVE:
        replaceHints(GTK_INPUT_HINT_SPELLCHECK, GTK_INPUT_HINT_NO_SPELLCHECK);
        break;
    case InputFlag::INITIAL_CAPS_WORD:
        replaceHints(CAPITALS, GTK_INPUT_HINT_UPPERCASE_WORDS);
        break;
    case InputFlag::INITIAL_CAPS_SENTENCE:
        replaceHints(CAPITALS, GTK_INPUT_HINT_UPPERCASE_SENTENCES);
        break;
    case InputFlag::ALL_CHARACTERS_CAPS:
        replaceHints(CAPITALS, GTK_INPUT_HINT_UPPERCASE_CHARS);
        break;
    }
}

void NativeTextFieldGtk::open() {
    GtkWidget* text = GTK_WIDGET(m_text);
    GtkWidget* frame = gtk_widget_get_parent(text);
    if (isEditing() || !frame)
        return;
    gtk_widget_insert_before(frame, GTK_WIDGET(m_container), nullptr); // the last one is on top
    gtk_widget_set_visible(text, true);
    gtk_editable_set_position(GTK_EDITABLE(m_text), -1);
    gtk_text_grab_focus_without_selecting(m_text);
    countAsTapped(text);
}

void NativeTextFieldGtk::close() {
    if (isEditing())
        gtk_window_set_focus(m_window, nullptr);
}

void NativeTextFieldGtk::followFocus() {
    GtkWidget* focus = gtk_window_get_focus(m_window);
    GtkWidget* text = GTK_WIDGET(m_text);
    if (focus && (focus == text || gtk_widget_is_ancestor(focus, text))) { // its menu is inside
        beginEditing();
    } else if (isEditing()) {
        cancelFinishChange();
        gtk_widget_set_visible(text, false);
        endEditing();
    }
}

bool NativeTextFieldGtk::handleKey(guint key, GdkModifierType modifiers) {
    const bool isTab = key == GDK_KEY_Tab || key == GDK_KEY_KP_Tab || key == GDK_KEY_ISO_Left_Tab;
    if (!isTab || (modifiers & (GDK_CONTROL_MASK | GDK_ALT_MASK)))
        return false;
    announceTab(modifiers & GDK_SHIFT_MASK);
    return true;
}

void NativeTextFieldGtk::finishChangeSoon() {
    if (m_isWriting || m_finishSource)
        return;
    // Before the next event, so that each key is a change of its own.
    m_finishSource = g_idle_add_full(
        G_PRIORITY_HIGH,
        [](gpointer data) -> gboolean {
            auto* self = toField(data);
            self->m_finishSource = 0;
            self->finishChange();
            return G_SOURCE_REMOVE;
        },
        this, nullptr);
}

void NativeTextFieldGtk::cancelFinishChange() {
    if (m_finishSource)
        g_source_remove(std::exchange(m_finishSource, 0));
}

NativeTextField::Content NativeTextFieldGtk::readContent() const {
    Content content;
    content.text = gtk_editable_get_text(GTK_EDITABLE(m_text));
    gtk_editable_get_selection_bounds(GTK_EDITABLE(m_text), &content.selectionStart, &content.selectionEnd);
    return content;
}

void NativeTextFieldGtk::writeContent(const Content& content) {
    m_isWriting = true;
    gtk_editable_set_text(GTK_EDITABLE(m_text), content.text.c_str());
    gtk_editable_select_region(GTK_EDITABLE(m_text), content.selectionStart, content.selectionEnd);
    m_isWriting = false;
}

} // namespace engine
