#pragma once

#include <string>
#include <vector>

namespace engine {

class Ref;

/// Keeps the references that factories leave behind, until the end of the frame. Main thread only.
class AutoreleasePool {
public:
    /// Becomes the current pool of the manager. Pools end in the reverse order of their making.
    explicit AutoreleasePool(const std::string& name);
    ~AutoreleasePool();

    AutoreleasePool(const AutoreleasePool&) = delete;
    AutoreleasePool& operator=(const AutoreleasePool&) = delete;

    /// Takes over one reference; an object added twice is released twice.
    void addObject(Ref* object);
    /// Releases what is in the pool now. Objects added meanwhile wait for the next call.
    void clear();

    const std::string& getName() const { return m_name; }

private:
    std::vector<Ref*> m_managedObjects;
    std::string m_name;
};

} // namespace engine
