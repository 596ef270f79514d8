#pragma once

namespace engine::ui {
class Widget;
}

enum class TextId;

/// A band with a small title above a group of rows. Main thread only.
engine::ui::Widget* createSectionHeader(TextId title, float height = 80);
