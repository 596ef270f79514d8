#include "app/media/player/PicturePool.h"

#include <mutex>
#include <utility>
#include <vector>

extern "C" {
#include <libavutil/mem.h>
}

namespace {

constexpr std::size_t PIXEL_SIZE = 4;
constexpr std::size_t OVERRUN = 64; // the conversion may write whole vectors

struct FreeMemory {
    void operator()(std::uint8_t* memory) const { av_free(memory); }
};
using Memory = std::unique_ptr<std::uint8_t, FreeMemory>;

} // namespace

struct PicturePool::Shelf {
    std::mutex mutex;
    std::size_t size = 0; // of each piece
    std::vector<Memory> pieces;
};

PicturePool::PicturePool() : m_shelf(std::make_shared<Shelf>()) {}

std::shared_ptr<PicturePool::Picture> PicturePool::take(int width, int height) {
    const std::size_t size = PIXEL_SIZE * static_cast<std::size_t>(width) * static_cast<std::size_t>(height);
    Memory memory;
    {
        const std::lock_guard lock(m_shelf->mutex);
        if (m_shelf->size != size)
            m_shelf->pieces.clear();
        m_shelf->size = size;
        if (!m_shelf->pieces.empty()) {
            memory = std::move(m_shelf->pieces.back());
            m_shelf->pieces.pop_back();
        }
    }
    if (!memory)
        memory.reset(static_cast<std::uint8_t*>(av_malloc(size + OVERRUN)));
    if (!memory)
        return nullptr;

    const auto putBack = [shelf = m_shelf, size](Picture* picture) {
        Memory piece(picture->memory);
        delete picture;
        const std::lock_guard lock(shelf->mutex);
        if (shelf->size == size)
            shelf->pieces.push_back(std::move(piece));
    };
    const std::shared_ptr<Picture> picture(new Picture, putBack);
    picture->width = width;
    picture->height = height;
    picture->memory = memory.release();
    picture->pixels = {picture->memory, size};
    return picture;
}
