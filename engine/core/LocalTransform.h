#pragma once

#include "engine/core/Geometry.h"
#include "engine/core/Mat4.h"
#include "engine/core/Quaternion.h"
#include "engine/core/Vec3.h"

namespace engine {

/// Where a node stands in its parent, and the matrices that follow from it. They are computed when they are asked for.
///
/// Angles are in degrees, clockwise. Setters return false when nothing changed.
class LocalTransform {
public:
    bool setPosition(const Vec2& position) {
        if (position.x == m_position.x && position.y == m_position.y)
            return false;
        m_position = position;
        return markDirty();
    }
    const Vec2& getPosition() const { return m_position; }
    bool setPositionZ(float z) { return set(m_positionZ, z); }
    float getPositionZ() const { return m_positionZ; }

    bool setScale(const Vec3& scale) { return set(m_scale, scale); }
    bool setScaleX(float scale) { return set(m_scale.x, scale); }
    bool setScaleY(float scale) { return set(m_scale.y, scale); }
    bool setScaleZ(float scale) { return set(m_scale.z, scale); }
    const Vec3& getScale() const { return m_scale; }
    bool setSkewX(float degrees) { return set(m_skewX, degrees); }
    float getSkewX() const { return m_skewX; }
    bool setSkewY(float degrees) { return set(m_skewY, degrees); }
    float getSkewY() const { return m_skewY; }

    /// About z. The skewed ones shear the node: the first turns only its y axis, the second only its x axis.
    bool setRotation(float degrees) {
        if (!setRotationSkewX(degrees))
            return false;
        m_rotationSkewY = degrees;
        return true;
    }
    bool setRotationSkewX(float degrees) { return set(m_rotationSkewX, degrees) && markRotationDirty(); }
    float getRotationSkewX() const { return m_rotationSkewX; }
    bool setRotationSkewY(float degrees) { return set(m_rotationSkewY, degrees) && markRotationDirty(); }
    float getRotationSkewY() const { return m_rotationSkewY; }
    bool setRotation3D(const Vec3& degrees);
    Vec3 getRotation3D() const { return {m_rotationX, m_rotationY, m_rotationSkewX}; }
    void setRotationQuat(const Quaternion& rotation);
    const Quaternion& getRotationQuat() const;

    /// The point inside the node, in points, that stands at the position and that the node turns and scales about.
    void setAnchor(const Vec2& anchor) {
        m_anchor = anchor;
        markDirty();
    }
    const Vec2& getAnchor() const { return m_anchor; }
    /// Whether the lower left corner stands at the position instead.
    bool setPlacedByCorner(bool placedByCorner) { return set(m_placedByCorner, placedByCorner); }
    bool isPlacedByCorner() const { return m_placedByCorner; }

    /// Into the parent's space.
    const Mat4& getMatrix() const {
        if (m_matrixDirty)
            computeMatrix();
        return m_matrix;
    }
    /// Holds until the next change.
    void setMatrix(const Mat4& matrix);
    /// From the parent's space.
    const Mat4& getInverse() const;

private:
    template <typename Value>
    bool set(Value& own, const Value& value) {
        if (own == value)
            return false;
        own = value;
        return markDirty();
    }
    bool markDirty() { return m_matrixDirty = m_inverseDirty = true; }
    bool markRotationDirty() { return m_quaternionDirty = true; }

    void computeQuaternion() const;
    void computeMatrix() const;
    void computeMatrix3D(const Vec2& pivot, const Vec2& scaledAnchor) const;

    // What most nodes have comes first: a busy scene waits for memory above all.
    Vec2 m_position;
    float m_rotationSkewX = 0;
    float m_rotationSkewY = 0;
    float m_rotationX = 0;
    float m_rotationY = 0;
    Vec2 m_anchor;
    Vec3 m_scale{1, 1, 1};
    float m_positionZ = 0;
    float m_skewX = 0;
    float m_skewY = 0;
    bool m_placedByCorner = false;
    mutable bool m_matrixDirty = true;
    mutable bool m_inverseDirty = true;
    mutable bool m_quaternionDirty = false; // only the angles are up to date
    mutable Mat4 m_matrix;
    mutable Mat4 m_inverse;
    mutable Quaternion m_quaternion;
};

} // namespace engine
