#pragma once

#include "engine/core/Mat4.h"
#include "engine/core/Types.h"
#include "engine/renderer/GroupCommandManager.h"
#include "engine/renderer/RenderQueue.h"
#include "engine/renderer/VertexArray.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <vector>

namespace engine {

class BatchableCommand;
class Camera;
class QuadCommand;
class TrianglesCommand;

/// Draws what the nodes queued while the scene was visited.
///
/// Consecutive quads or triangles of one material become one draw call; their vertices are moved into eye space on the
/// way, so programs for them apply only the projection. Belongs to the director; main thread only.
class Renderer {
public:
    Renderer();
    ~Renderer();
    Renderer(const Renderer&) = delete;
    Renderer& operator=(const Renderer&) = delete;

    /// Makes the GL's buffers, for each new GL view. Until then `render` draws nothing.
    void initGLView();

    /// Queues a command into the innermost group. The command must live until `render` returns.
    void addCommand(RenderCommand* command);
    /// Later commands go to this render queue (see `GroupCommand`) until `popGroup`.
    void pushGroup(int renderQueueID) { m_groupStack.push_back(renderQueueID); }
    void popGroup() { m_groupStack.pop_back(); }
    /// Returns the new queue's id. Queues are kept for good.
    int createRenderQueue();
    GroupCommandManager& getGroupCommandManager() { return m_groupCommandManager; }

    /// Begins the picture with what is queued: clears the part that differs from the last frame's, to which the next
    /// `render` is limited. False when nothing differs: the picture is there already, and the queues are emptied.
    bool beginPicture();
    /// Draws all that is queued, and empties the queues. Without `beginPicture` it goes on top of what is there.
    void render();

    /// Clears colour and depth of the current frame buffer.
    void clear();
    /// Whether commands without 3D flag test and write depth.
    void setDepthTest(bool enabled);

    /// From here on, leaves out what this camera sees outside the visible area; null leaves out nothing.
    void setCullingCamera(const Camera* camera);
    /// Whether a node with this model-view transform and size may show up on the screen.
    bool checkVisibility(const Mat4& transform, const Size& size) const;

    // Statistics. Whoever draws without the renderer's help adds its own calls.

    void addDrawCall(std::int64_t vertices) {
        ++m_drawnBatches;
        m_drawnVertices += vertices;
    }
    void clearDrawStats() { m_drawnBatches = m_drawnVertices = 0; }
    std::int64_t getDrawnBatches() const { return m_drawnBatches; }
    /// Counts a vertex as often as it is drawn.
    std::int64_t getDrawnVertices() const { return m_drawnVertices; }

private:
    /// Geometry that waits for its draw calls.
    struct Batch {
        /// A draw call.
        struct Entry {
            const BatchableCommand* command; // the first of its material
            std::uint32_t materialID;
            std::size_t indexCount;
        };

        void append(const BatchableCommand& command, const V3F_C4B_T2F* from, std::size_t count, std::size_t indices);

        std::vector<Entry> entries;
        std::array<V3F_C4B_T2F, VertexArray::MAX_VERTICES> vertices; // in eye space
        std::size_t vertexCount = 0;
        std::size_t indexCount = 0;
        VertexArray vertexArray;
    };

    void describeRenderQueue(const RenderQueue& queue) const;
    void emptyQueues();
    void processRenderQueue(const RenderQueue& queue);
    void processRenderCommand(const RenderCommand& command);
    void processQuads(const QuadCommand& command);
    void processTriangles(const TrianglesCommand& command);
    void appendQuads(const BatchableCommand& command, const V3F_C4B_T2F* vertices, std::size_t quadCount);

    /// Draws what waits in either batch.
    void flush();
    void flushQuads();
    void flushTriangles();
    void drawBatch(Batch& batch);

    std::vector<int> m_groupStack{0};
    std::deque<RenderQueue> m_renderQueues; // by id; 0 is the frame's own. A deque: queues stay where they are
    GroupCommandManager m_groupCommandManager{*this};

    Batch m_quads;
    Batch m_triangles;
    std::array<std::uint16_t, VertexArray::MAX_QUADS * VertexArray::INDICES_PER_QUAD> m_triangleIndices;

    bool m_culls = false;
    Mat4 m_toVisibleArea; // from the world: x and y from the visible area's centre, times w, and w as z
    Size m_halfVisibleSize;

    bool m_glViewAssigned = false;
    bool m_hasBegunPicture = false;
    bool m_depthTestFor2D = false;
    std::int64_t m_drawnBatches = 0;
    std::int64_t m_drawnVertices = 0;
};

} // namespace engine
