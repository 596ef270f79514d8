#pragma once

namespace engine {

struct Acceleration;

/// A motion sensor. While switched on it hands each sample to `AccelerometerDispatcher::accelerometer`, on the main
/// thread, in units of gravity along the axes of the upright device.
class AccelerometerSource {
public:
    virtual ~AccelerometerSource() = default;

    virtual void setEnabled(bool enabled) = 0;
    /// Seconds between two samples.
    virtual void setInterval(double interval) = 0;
};

/// Hands the sensor's samples to the engine's listeners. Main thread only.
class AccelerometerDispatcher {
public:
    static AccelerometerDispatcher& getInstance();

    /// Null, as on machines without a sensor: then there are no samples. The source takes over the settings made so
    /// far. It must stay until another one or null is set.
    void setSource(AccelerometerSource* source);

    void setAccelerometerEnabled(bool enabled);
    void setAccelerometerInterval(float interval);

    /// Turns the sample to the interface's orientation and calls the listeners before it returns.
    void accelerometer(const Acceleration& sample);

private:
    AccelerometerDispatcher() = default;

    AccelerometerSource* m_source = nullptr;
    bool m_enabled = false;
    double m_interval = 0.02;
};

} // namespace engine
