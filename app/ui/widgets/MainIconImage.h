#pragma once

#include "app/ui/widgets/MainIcon.h"

#include <memory>
#include <string>

namespace engine::ui {
class ImageView;
}

/// A tile with a picture and a caption under it. Main thread only.
class MainIconImage : public MainIcon {
public:
    /// Shows the default image until the other, a picture file by its full path, has been loaded; for good when there
    /// is none. A file that was written anew since a tile last showed it is read again.
    static MainIconImage* create(const std::string& caption, const std::string& defaultImage,
                                 const std::string& image = {});

protected:
    void loadLayout(const std::string& caption, const std::string& image);
    void showPicture(const std::string& image);

private:
    void loadPicture(const std::string& path);

    engine::ui::ImageView* m_picture = nullptr; // a child
    std::shared_ptr<MainIconImage*> m_self;     // for the loader, which may outlive the tile
};
