#pragma once

#include <opencv2/video/background_segm.hpp>

/// Compares pictures with what usually stands there. For one thread.
class MotionSearch {
public:
    /// The sensitivity goes from 1 to 10. `blue` is one colour channel of the picture; it gets blurred.
    bool isMoving(cv::Mat& blue, int sensitivity, int ratio);

private:
    cv::Ptr<cv::BackgroundSubtractorMOG2> m_background = cv::createBackgroundSubtractorMOG2(500, 16, false);
    cv::Mat m_foreground;
};
