#include "engine/renderer/Renderer.h"

#include "engine/core/Director.h"
#include "engine/renderer/BatchCommand.h"
#include "engine/renderer/Camera.h"
#include "engine/renderer/CustomCommand.h"
#include "engine/renderer/FrameBuffer.h"
#include "engine/renderer/FrameDigest.h"
#include "engine/renderer/GroupCommand.h"
#include "engine/renderer/QuadCommand.h"
#include "engine/renderer/TrianglesCommand.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

namespace {

/// Whole fields of moving sprites aren't worth the time.
constexpr std::size_t MOST_COMPARED_COMMANDS = 1024;

void setEnabled(GLenum capability, bool enabled) {
    if (enabled)
        glEnable(capability);
    else
        glDisable(capability);
}

void setDepthState(bool test, bool write) {
    setEnabled(GL_DEPTH_TEST, test);
    glDepthMask(write);
}

} // namespace

Renderer::Renderer() {
    createRenderQueue();
}

Renderer::~Renderer() = default;

void Renderer::initGLView() {
    m_quads.vertexArray.create(VertexArray::MAX_VERTICES);
    m_quads.vertexArray.setQuadIndices(VertexArray::MAX_QUADS);
    m_triangles.vertexArray.create(VertexArray::MAX_VERTICES, m_triangleIndices.size());
    m_glViewAssigned = true;
}

void Renderer::addCommand(RenderCommand* command) {
    m_renderQueues[m_groupStack.back()].push_back(command);
}

int Renderer::createRenderQueue() {
    m_renderQueues.emplace_back();
    return static_cast<int>(m_renderQueues.size()) - 1;
}

bool Renderer::beginPicture() {
    for (RenderQueue& queue : m_renderQueues)
        queue.sort();
    FrameDigest::beginFrame(Director::getInstance()->getMatrix(MatrixStackType::PROJECTION), Camera::defaultViewport);
    describeRenderQueue(m_renderQueues.front());
    FrameDigest::endFrame();
    if (FrameDigest::isUnchanged()) {
        emptyQueues();
        return false;
    }

    const PixelBox& changed = FrameDigest::getChangedArea();
    if (changed != FrameDigest::WHOLE_PICTURE) {
        glEnable(GL_SCISSOR_TEST);
        glScissor(changed.left, changed.bottom, changed.right - changed.left, changed.top - changed.bottom);
    }
    clearDrawStats();
    FrameBuffer::clearAllFrameBuffers();
    m_hasBegunPicture = true;
    return true;
}

void Renderer::describeRenderQueue(const RenderQueue& queue) const {
    for (int list = 0; list < RenderQueue::LIST_COUNT; ++list) {
        const auto& commands = queue.getCommands(static_cast<RenderQueue::List>(list));
        const bool is3D = list == RenderQueue::OPAQUE_3D || list == RenderQueue::TRANSPARENT_3D;
        if (commands.size() > MOST_COMPARED_COMMANDS || (is3D && !commands.empty())) {
            FrameDigest::noteChange();
            return;
        }
        for (const RenderCommand* command : commands) {
            if (command->getType() == RenderCommand::Type::GROUP) {
                describeRenderQueue(m_renderQueues[static_cast<const GroupCommand*>(command)->getRenderQueueID()]);
                continue;
            }
            FrameDigest::note(static_cast<std::uint64_t>(command->getType()));
            command->describe();
            FrameDigest::endCommand();
        }
    }
}

void Renderer::render() {
    if (m_glViewAssigned) {
        if (!m_hasBegunPicture && !m_renderQueues.front().isEmpty())
            FrameDigest::noteChange(); // the next frame has to take away what is drawn here
        for (RenderQueue& queue : m_renderQueues)
            queue.sort();
        processRenderQueue(m_renderQueues.front());
    }
    if (std::exchange(m_hasBegunPicture, false))
        glDisable(GL_SCISSOR_TEST);
    emptyQueues();
}

void Renderer::emptyQueues() {
    for (RenderQueue& queue : m_renderQueues)
        queue.clear();
}

void Renderer::processRenderQueue(const RenderQueue& queue) {
    const bool cullsFaces = glIsEnabled(GL_CULL_FACE);
    const bool testsDepth = glIsEnabled(GL_DEPTH_TEST);
    GLboolean writesDepth = GL_FALSE;
    glGetBooleanv(GL_DEPTH_WRITEMASK, &writesDepth);

    for (int list = 0; list < RenderQueue::LIST_COUNT; ++list) {
        const auto& commands = queue.getCommands(static_cast<RenderQueue::List>(list));
        if (commands.empty())
            continue;
        if (list == RenderQueue::OPAQUE_3D)
            setDepthState(true, true);
        else if (list == RenderQueue::TRANSPARENT_3D)
            setDepthState(true, false);
        else
            setDepthState(m_depthTestFor2D, m_depthTestFor2D);
        setEnabled(GL_BLEND, list != RenderQueue::OPAQUE_3D);

        for (const RenderCommand* command : commands)
            processRenderCommand(*command);
        flush();
    }

    setEnabled(GL_CULL_FACE, cullsFaces);
    setDepthState(testsDepth, writesDepth);
}

void Renderer::processRenderCommand(const RenderCommand& command) {
    switch (command.getType()) {
    case RenderCommand::Type::QUAD:
        processQuads(static_cast<const QuadCommand&>(command));
        break;
    case RenderCommand::Type::TRIANGLES:
        processTriangles(static_cast<const TrianglesCommand&>(command));
        break;
    case RenderCommand::Type::CUSTOM:
        flush();
        static_cast<const CustomCommand&>(command).execute();
        break;
    case RenderCommand::Type::BATCH:
        flush();
        static_cast<const BatchCommand&>(command).execute();
        break;
    case RenderCommand::Type::GROUP:
        flush();
        processRenderQueue(m_renderQueues[static_cast<const GroupCommand&>(command).getRenderQueueID()]);
        break;
    case RenderCommand::Type::NONE:
        break;
    }
}

void Renderer::processQuads(const QuadCommand& command) {
    if (command.getQuadCount() > 0)
        appendQuads(command, &command.getQuads()->tl, command.getQuadCount());
}

void Renderer::appendQuads(const BatchableCommand& command, const V3F_C4B_T2F* vertices, std::size_t quadCount) {
    flushTriangles();
    while (quadCount > 0) {
        const std::size_t count = std::min(quadCount, VertexArray::MAX_QUADS);
        if (command.isSkipBatching() || m_quads.vertexCount + count * 4 > VertexArray::MAX_VERTICES)
            flushQuads();
        m_quads.append(command, vertices, count * 4, count * VertexArray::INDICES_PER_QUAD);
        vertices += count * 4;
        quadCount -= count;
    }
    if (command.isSkipBatching())
        flushQuads();
}

void Renderer::processTriangles(const TrianglesCommand& command) {
    const TrianglesCommand::Triangles& triangles = command.getTriangles();
    const auto vertexCount = static_cast<std::size_t>(triangles.vertCount);
    const auto indexCount = static_cast<std::size_t>(triangles.indexCount);
    if (indexCount == 0)
        return;
    if (vertexCount == 4 && std::equal(triangles.indices, triangles.indices + indexCount,
                                       std::begin(VertexArray::QUAD_CORNERS), std::end(VertexArray::QUAD_CORNERS))) {
        // Nearly all sprites: they need no indices of their own, and share their upload with texts.
        appendQuads(command, triangles.verts, 1);
        return;
    }
    if (vertexCount > VertexArray::MAX_VERTICES || indexCount > m_triangleIndices.size())
        return; // more than 16-bit indices can tell apart
    flushQuads();
    if (command.isSkipBatching() || m_triangles.vertexCount + vertexCount > VertexArray::MAX_VERTICES ||
        m_triangles.indexCount + indexCount > m_triangleIndices.size())
        flushTriangles();
    const auto firstVertex = static_cast<std::uint16_t>(m_triangles.vertexCount);
    std::transform(triangles.indices, triangles.indices + indexCount,
                   m_triangleIndices.begin() + m_triangles.indexCount,
                   [=](std::uint16_t index) { return static_cast<std::uint16_t>(firstVertex + index); });
    m_triangles.append(command, triangles.verts, vertexCount, indexCount);
    if (command.isSkipBatching())
        flushTriangles();
}

void Renderer::Batch::append(const BatchableCommand& command, const V3F_C4B_T2F* from, std::size_t count,
                             std::size_t indices) {
    const Mat4 modelView = command.getModelView(); // a copy, which the compiler may keep in registers
    V3F_C4B_T2F* to = vertices.data() + vertexCount;
    for (std::size_t i = 0; i < count; ++i) {
        const Vec3& position = from[i].vertices;
        to[i] = from[i];
        modelView.transformVector(position.x, position.y, position.z, 1, &to[i].vertices);
    }
    if (entries.empty() || command.getMaterialID() == 0 || command.getMaterialID() != entries.back().materialID ||
        command.getType() != entries.back().command->getType())
        entries.push_back({&command, command.getMaterialID(), 0});
    entries.back().indexCount += indices;
    vertexCount += count;
    indexCount += indices;
}

void Renderer::flush() {
    flushQuads();
    flushTriangles();
}

void Renderer::flushQuads() {
    if (!m_quads.entries.empty())
        drawBatch(m_quads);
}

void Renderer::flushTriangles() {
    if (!m_triangles.entries.empty()) {
        m_triangles.vertexArray.setIndices(m_triangleIndices.data(), m_triangles.indexCount);
        drawBatch(m_triangles);
    }
}

void Renderer::drawBatch(Batch& batch) {
    batch.vertexArray.setVertices(batch.vertices.data(), batch.vertexCount);
    batch.vertexArray.bind();

    std::size_t firstIndex = 0;
    for (const Batch::Entry& entry : batch.entries) {
        entry.command->useMaterial();
        batch.vertexArray.draw(firstIndex, entry.indexCount);
        addDrawCall(static_cast<std::int64_t>(entry.indexCount));
        firstIndex += entry.indexCount;
    }
    VertexArray::unbind();

    batch.entries.clear();
    batch.vertexCount = 0;
    batch.indexCount = 0;
}

void Renderer::clear() {
    glDepthMask(GL_TRUE); // or the depth would stay
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    glDepthMask(GL_FALSE);
}

void Renderer::setDepthTest(bool enabled) {
    if (m_depthTestFor2D != enabled)
        FrameDigest::noteChange();
    m_depthTestFor2D = enabled;
    setEnabled(GL_DEPTH_TEST, enabled);
    if (enabled) {
        glClearDepthf(1);
        glDepthFunc(GL_LEQUAL);
    }
}

void Renderer::setCullingCamera(const Camera* camera) {
    m_culls = camera != nullptr;
    if (!m_culls)
        return;
    const Director* director = Director::getInstance();
    const Size halfWindow = director->getWinSize() * 0.5f;
    const Vec2 origin = director->getVisibleOrigin();
    m_halfVisibleSize = director->getVisibleSize() * 0.5f;
    Mat4 fromClipSpace;
    fromClipSpace.m[0] = halfWindow.width;
    fromClipSpace.m[5] = halfWindow.height;
    fromClipSpace.m[10] = 0;
    fromClipSpace.m[12] = halfWindow.width - origin.x - m_halfVisibleSize.width;
    fromClipSpace.m[13] = halfWindow.height - origin.y - m_halfVisibleSize.height;
    fromClipSpace.m[14] = 1;
    m_toVisibleArea = fromClipSpace * camera->getViewProjectionMatrix();
}

bool Renderer::checkVisibility(const Mat4& transform, const Size& size) const {
    if (!m_culls)
        return true;
    const float halfWidth = size.width * 0.5f;
    const float halfHeight = size.height * 0.5f;
    Vec3 center;
    transform.transformVector(halfWidth, halfHeight, 0, 1, &center);
    Vec3 distance;
    m_toVisibleArea.transformVector(center.x, center.y, center.z, 1, &distance);

    // Half the extent of the box around the transformed rectangle.
    const float* m = transform.m;
    const float extentX = std::abs(halfWidth * m[0]) + std::abs(halfHeight * m[4]);
    const float extentY = std::abs(halfWidth * m[1]) + std::abs(halfHeight * m[5]);

    // Multiplied by w on both sides, which spares the divisions.
    const float w = std::abs(distance.z);
    return std::abs(distance.x) <= w * (m_halfVisibleSize.width + extentX) &&
           std::abs(distance.y) <= w * (m_halfVisibleSize.height + extentY);
}

} // namespace engine
