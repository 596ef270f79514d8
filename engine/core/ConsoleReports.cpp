#include "engine/core/ConsoleReports.h"

#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/core/StringUtils.h"
#include "engine/platform/FileUtils.h"
#include "engine/platform/GLView.h"

namespace engine {

namespace {

std::string linesOf(const std::vector<std::string>& texts) {
    std::string lines;
    for (const std::string& text : texts)
        lines += text + '\n';
    return lines;
}

/// Appends the lines of a node and all below it; gives their number.
int appendNodes(const Node& node, int depth, std::string& report) {
    report += std::string(depth, '-') + ' ' + node.getDescription() + '\n';
    int count = 1;
    for (const Node* child : node.getChildren())
        count += appendNodes(*child, depth + 1, report);
    return count;
}

} // namespace

std::string fileUtilsReport() {
    const FileUtils& files = *FileUtils::getInstance();
    std::string report = "\nSearch Paths:\n" + linesOf(files.getSearchPaths());
    report += "\nResolution Order:\n" + linesOf(files.getResolutionOrder());
    report += "\nWriteble Path:\n" + files.getWritablePath() + '\n';
    report += "\nFull Path Cache:\n";
    for (const auto& [name, fullPath] : files.getFullPathCache())
        report += name + " -> " + fullPath + '\n';
    return report;
}

std::string resolutionReport() {
    const Director& director = *Director::getInstance();
    const GLView* view = director.getOpenGLView();
    if (!view)
        return {};

    const auto sizeText = [](float width, float height) {
        return StringUtils::format("%d x %d", static_cast<int>(width), static_cast<int>(height));
    };
    const Size points = director.getWinSize();
    const Size pixels = director.getWinSizeInPixels();
    const Size design = view->getDesignResolutionSize();
    const Rect visible = view->getVisibleRect();
    std::string report = "Window Size:\n";
    report += '\t' + sizeText(points.width, points.height) + " (points)\n";
    report += '\t' + sizeText(pixels.width, pixels.height) + " (pixels)\n";
    report += '\t' + sizeText(design.width, design.height) + " (design resolution)\n";
    report += StringUtils::format("Resolution Policy: %d\n", static_cast<int>(view->getResolutionPolicy()));
    report += "Visible Rect:\n";
    report += "\torigin: " + sizeText(visible.origin.x, visible.origin.y) + '\n';
    report += "\tsize: " + sizeText(visible.size.width, visible.size.height) + '\n';
    return report;
}

std::string sceneGraphReport() {
    std::string report = "\n";
    const Scene* scene = Director::getInstance()->getRunningScene();
    const int count = scene ? appendNodes(*scene, 0, report) : 0;
    return report + StringUtils::format("Total Nodes: %d\n", count);
}

} // namespace engine
