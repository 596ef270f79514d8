#include "app/media/capture/detection/MotionSearch.h"

#include <algorithm>
#include <opencv2/imgproc.hpp>
#include <vector>

bool MotionSearch::isMoving(cv::Mat& blue, int sensitivity, int ratio) {
    cv::GaussianBlur(blue, blue, {5, 5}, 3, 3);
    m_background->apply(blue, m_foreground);
    std::vector<std::vector<cv::Point>> contours;
    cv::findContours(m_foreground, contours, cv::RETR_EXTERNAL, cv::CHAIN_APPROX_SIMPLE);

    const double part = (11 - sensitivity) * ratio / 1000.0;
    const double width = part * blue.cols + 10;
    const double height = part * blue.rows + 10;
    const bool isEitherEnough = sensitivity >= 6;
    return std::ranges::any_of(contours, [&](const std::vector<cv::Point>& contour) {
        const cv::Rect box = cv::boundingRect(contour);
        const bool isWide = box.width > width;
        const bool isHigh = box.height > height;
        return isEitherEnough ? isWide || isHigh : isWide && isHigh;
    });
}
