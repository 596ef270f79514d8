#pragma once

#include "engine/core/Node.h"

#include <string>
#include <vector>

/// Writes down what is done to it, as "enter name", "exit name" and so on, before the base class acts.
template <typename Base>
class Recording : public Base {
public:
    using Log = std::vector<std::string>;

    Recording(Log& log, const std::string& name) : m_log(log) { this->setName(name); }

    void onEnter() override {
        record("enter");
        Base::onEnter();
    }
    void onEnterTransitionDidFinish() override {
        record("entered");
        Base::onEnterTransitionDidFinish();
    }
    void onExitTransitionDidStart() override {
        record("leave");
        Base::onExitTransitionDidStart();
    }
    void onExit() override {
        record("exit");
        Base::onExit();
    }
    void cleanup() override {
        record("cleanup");
        Base::cleanup();
    }

    using Base::draw;
    void draw(engine::Renderer*, const engine::Mat4&, std::uint32_t) override { record("draw"); }

private:
    void record(const std::string& event) { m_log.push_back(event + " " + this->m_name); }

    Log& m_log;
};
