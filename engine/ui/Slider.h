#pragma once

#include "engine/ui/NineSliceWidget.h"

#include <functional>
#include <string>

namespace engine {
class Sprite;
}

namespace engine::ui {

/// Chooses a whole number from 0 to a maximum: a thumb on a track, which is filled up to the thumb. Only a finger
/// that begins on the thumb moves it, so that others can swipe the list around; the mouse also brings it to where it
/// presses the track. The value then follows. Keys move it in small steps.
class Slider : public NineSliceWidget {
public:
    enum class EventType {
        VALUE_CHANGED = 0, ///< the finger moved, even where the value is still the same
        THUMB_DOWN = 1,
        THUMB_UP = 2,
        THUMB_CANCELLED = 3,
    };
    using EventCallback = std::function<void(Ref* sender, EventType type)>;

    static Slider* create();

    Slider();
    ~Slider() override;

    std::string getDescription() const override;

    /// @name Value
    /// @{
    /// Cuts the value to the range.
    void setPercent(int value);
    int getPercent() const { return m_value; }
    /// 100 unless set. Takes effect with the next value or size.
    void setMaxPercent(int maximum) { m_maximum = maximum; }
    /// The generic event callback hears of the same events, but always with code 0.
    void setEventCallback(const EventCallback& callback) { m_eventCallback = callback; }
    /// @}

    /// @name Keys
    /// The listener hears of them as of a finger that moves the thumb and leaves it.
    /// @{
    void moveByKey(int steps);
    void finishKeys();
    /// The thumb's middle, in the slider.
    Vec2 getThumbPoint() const;
    const Size& getThumbSize() const;
    /// @}

    /// @name Pictures
    /// Empty names are ignored. The slider takes the size of a new track.
    /// @{
    void loadBarImage(const std::string& name, TextureSource source = TextureSource::LOCAL_FILE);
    void loadProgressImage(const std::string& name, TextureSource source = TextureSource::LOCAL_FILE);
    void loadThumbImages(const std::string& normal, const std::string& pressed, const std::string& disabled,
                         TextureSource source = TextureSource::LOCAL_FILE);
    void loadThumbNormalImage(const std::string& name, TextureSource source = TextureSource::LOCAL_FILE);
    /// Without it the normal picture grows a little while the thumb is held.
    void loadThumbPressedImage(const std::string& name, TextureSource source = TextureSource::LOCAL_FILE);
    /// Without it the normal picture turns grey.
    void loadThumbDisabledImage(const std::string& name, TextureSource source = TextureSource::LOCAL_FILE);

    /// The rectangles that stretch while nine-slice is on, in points from each picture's upper left corner.
    void setTrackInsets(const Rect& insets);
    void setProgressInsets(const Rect& insets);
    /// @}

    /// Whether the point is on the thumb, or on the track while the mouse presses. Gives no hit point.
    bool hitTest(const Vec2& point, const Camera* camera, Vec3* hitPoint) const override;
    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchMoved(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onTouchCancelled(Touch* touch, Event* event) override;

    Node* getRendererNode() override;
    Size getRendererSize() const override { return m_track.size; }

protected:
    void createRenderers() override;
    void refreshRenderers() override;
    void onPressStateNormal() override;
    void onPressStatePressed() override;
    void onPressStateDisabled() override;
    Widget* createEmptyClone() const override;
    void copyOwnProperties(Widget* model) override;

private:
    struct Thumb {
        RefPtr<Sprite> sprite;
        bool loaded = false;
    };

    void loadThumb(Thumb& thumb, const std::string& name, TextureSource source);
    void showOnly(const Thumb& shown);
    int valueAtPoint(const Vec2& screenPoint) const;
    void fireEvent(EventType type);

    Picture m_track;
    Picture m_progress;
    float m_trackLength = 0; // as of the last fit
    bool m_isMouse = false;  // whose press the slider follows, or is offered

    RefPtr<Node> m_thumbNode; // stands at the value and holds the thumb's pictures
    Thumb m_thumb;
    Thumb m_pressedThumb;
    Thumb m_disabledThumb;

    int m_value = 0;
    int m_maximum = 100;
    EventCallback m_eventCallback;
};

} // namespace engine::ui
