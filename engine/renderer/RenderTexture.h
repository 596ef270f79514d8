#pragma once

#include "engine/core/Color.h"
#include "engine/core/Mat4.h"
#include "engine/core/Node.h"
#include "engine/platform/Image.h"
#include "engine/renderer/Camera.h"
#include "engine/renderer/CustomCommand.h"
#include "engine/renderer/GroupCommand.h"
#include "engine/renderer/PixelFormat.h"

#include <GLES2/gl2.h>

#include <array>
#include <cstdint>
#include <functional>
#include <string>

namespace engine {

class Sprite;
class Texture2D;

/// A texture to draw nodes into. As a node it shows that texture.
///
///     renderTexture->beginWithClear(0, 0, 0, 0);
///     node->visit();
///     renderTexture->end();
///     renderTexture->saveToFile("node.png", Image::Format::PNG, true, callback);
///
/// All of this is only queued, and done when the frame is drawn: until then the render texture and the nodes must live.
class RenderTexture : public Node {
public:
    using SaveFileCallback = std::function<void(RenderTexture*, const std::string& fullPath)>;

    /// The size is in points. Null when there is no such texture.
    static RenderTexture* create(int width, int height);

    RenderTexture();
    ~RenderTexture() override;

    /// `depthStencilFormat` is that of a render buffer, or 0 for none.
    bool initWithWidthAndHeight(int width, int height, PixelFormat format, GLuint depthStencilFormat);

    /// Everything that is visited from here on until `end` is drawn into the texture.
    virtual void begin();
    virtual void beginWithClear(float r, float g, float b, float a);
    virtual void beginWithClear(float r, float g, float b, float a, float depth);
    virtual void beginWithClear(float r, float g, float b, float a, float depth, int stencil);
    /// Clears the buffers in `flags`.
    virtual void beginWithClear(float r, float g, float b, float a, float depth, int stencil, GLbitfield flags);
    virtual void end();

    virtual void clearDepth(float depth);
    /// Clears whatever frame buffer is bound, at once.
    virtual void clearStencil(int stencil);

    /// Saves the texture into the writable folder once the frame is drawn, and then calls back, also when that failed.
    /// The file's type follows its name: PNG for ".png", else JPEG, whatever `format`.
    bool saveToFile(const std::string& fileName, Image::Format format, bool isRGBA, const SaveFileCallback& callback);
    /// Reads the texture back. Its first row is the lowest one, or with `flip` the top one. Null without a texture.
    RefPtr<Image> newImage(bool flip);

    Sprite* getSprite() const { return m_sprite.get(); }

    using Node::draw;
    using Node::visit;
    void visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags) override;

private:
    bool createFrameBuffer(GLuint depthStencilFormat);
    void applyProjection() const;
    /// Queues a call of one of the following operations, which run while the frame is drawn.
    void queue(CustomCommand& command, void (RenderTexture::*operation)());
    void onBegin();
    void onEnd();
    void onClear();
    void onClearDepth();
    void onSaveToFile(const std::string& fullPath, bool isRGBA);

    RefPtr<Texture2D> m_texture;
    RefPtr<Sprite> m_sprite;
    GLuint m_frameBuffer = 0;
    GLuint m_depthStencilBuffer = 0;

    GLbitfield m_clearFlags = 0;
    Color4F m_clearColor;
    float m_clearDepth = 0;
    int m_clearStencil = 0;

    GroupCommand m_groupCommand;
    CustomCommand m_beginCommand;
    CustomCommand m_clearCommand;
    CustomCommand m_clearDepthCommand;
    CustomCommand m_endCommand;
    CustomCommand m_saveToFileCommand;
    SaveFileCallback m_saveFileCallback;

    Viewport m_outerViewport; // while the nodes are visited
    // Captured by `begin`, for the drawing.
    Mat4 m_modelView;
    Mat4 m_projection;
    // Current before the drawing.
    Mat4 m_oldModelView;
    Mat4 m_oldProjection;
    GLint m_oldFrameBuffer = 0;
    std::array<GLint, 4> m_oldViewport{};
};

} // namespace engine
