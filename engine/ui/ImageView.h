#pragma once

#include "engine/ui/NineSliceWidget.h"

#include <string>

namespace engine::ui {

/// Shows a picture. It has the picture's size, unless `setUseRendererSize(false)` lets it keep its own; then the
/// picture is scaled or, as nine slices, stretched.
class ImageView : public NineSliceWidget {
public:
    static ImageView* create();
    /// Empty when there is no such picture.
    static ImageView* create(const std::string& name, TextureSource source = TextureSource::LOCAL_FILE);

    using Widget::init;
    virtual bool init(const std::string& name, TextureSource source);
    std::string getDescription() const override;

    /// An empty name is ignored. A picture that can't be had leaves the one before.
    void loadImage(const std::string& name, TextureSource source = TextureSource::LOCAL_FILE);
    /// The rectangle that stretches while nine-slice is on, in points from the picture's upper left corner.
    void setInsets(const Rect& insets);

    Node* getRendererNode() override;
    Size getRendererSize() const override { return m_picture.size; }

protected:
    void createRenderers() override;
    Widget* createEmptyClone() const override;
    void copyOwnProperties(Widget* model) override;

private:
    Picture m_picture;
};

} // namespace engine::ui
