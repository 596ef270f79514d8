#pragma once

#include "app/shell/widgets/MainIcon.h"

/// A tile with a picture and a caption under it. Main thread only.
class MainIconImage : public MainIcon {
public:
    /// Without the image, the tile shows the default one.
    static MainIconImage* create(const std::string& caption, const std::string& defaultImage, const std::string& image);

private:
    void loadLayout(const std::string& caption, const std::string& image);
};
