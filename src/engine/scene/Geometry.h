// Points, rectangles, colours and flat transforms. On a canvas x grows to the right and y upwards; in the world the
// ground is the x-z plane and y its height.
#pragma once

#include <cmath>

namespace lantern {

inline constexpr float RadiansPerDegree = 0.017453292f;
inline constexpr float DegreesPerRadian = 57.29578f;

struct Vec2
{
    float x = 0;
    float y = 0;

    bool operator==(const Vec2&) const = default;
    Vec2 operator+(Vec2 other) const { return {x + other.x, y + other.y}; }
    Vec2 operator-(Vec2 other) const { return {x - other.x, y - other.y}; }
    Vec2 operator*(float factor) const { return {x * factor, y * factor}; }
    Vec2 operator*(Vec2 other) const { return {x * other.x, y * other.y}; }
    Vec2& operator+=(Vec2 other) { return *this = *this + other; }
    float Length() const { return std::sqrt(x * x + y * y); }
};

struct Vec3
{
    float x = 0;
    float y = 0;
    float z = 0;

    bool operator==(const Vec3&) const = default;
    Vec3 operator+(const Vec3& other) const { return {x + other.x, y + other.y, z + other.z}; }
    Vec3 operator-(const Vec3& other) const { return {x - other.x, y - other.y, z - other.z}; }
    Vec3 operator*(float factor) const { return {x * factor, y * factor, z * factor}; }
    Vec3 operator*(const Vec3& other) const { return {x * other.x, y * other.y, z * other.z}; }
    Vec3& operator+=(const Vec3& other) { return *this = *this + other; }
    float Length() const { return std::sqrt(x * x + y * y + z * z); }
};

// A box by its lower left corner and its size.
struct Box
{
    Vec2 corner;
    Vec2 size;

    bool operator==(const Box&) const = default;
    Vec2 Middle() const { return corner + size * 0.5f; }
    bool Contains(Vec2 point) const
    {
        return point.x >= corner.x && point.y >= corner.y && point.x < corner.x + size.x && point.y < corner.y + size.y;
    }
};

struct Colour
{
    float r = 1;
    float g = 1;
    float b = 1;
    float a = 1;

    bool operator==(const Colour&) const = default;
    Colour operator*(const Colour& other) const { return {r * other.r, g * other.g, b * other.b, a * other.a}; }
    Colour WithAlpha(float alpha) const { return {r, g, b, alpha}; }
};

// Turns, scales and moves the points of a flat thing: (x, y) -> (a x + c y + x0, b x + d y + y0).
struct Transform2D
{
    float a = 1;
    float b = 0;
    float c = 0;
    float d = 1;
    float x0 = 0;
    float y0 = 0;

    bool operator==(const Transform2D&) const = default;

    static Transform2D Translate(Vec2 by) { return {1, 0, 0, 1, by.x, by.y}; }
    static Transform2D Scale(Vec2 by) { return {by.x, 0, 0, by.y, 0, 0}; }
    static Transform2D Rotate(float degrees)
    {
        const float radians = degrees * RadiansPerDegree;
        const float cosine = std::cos(radians);
        const float sine = std::sin(radians);
        return {cosine, sine, -sine, cosine, 0, 0};
    }

    Vec2 Apply(Vec2 point) const { return {a * point.x + c * point.y + x0, b * point.x + d * point.y + y0}; }

    // First `inner`, then this.
    Transform2D operator*(const Transform2D& inner) const
    {
        const Vec2 origin = Apply({inner.x0, inner.y0});
        return {a * inner.a + c * inner.b,
                b * inner.a + d * inner.b,
                a * inner.c + c * inner.d,
                b * inner.c + d * inner.d,
                origin.x,
                origin.y};
    }

    // The way back. A transform that flattens everything has none and gives the origin.
    Transform2D Inverse() const
    {
        const float area = a * d - b * c;
        if (area == 0)
            return {0, 0, 0, 0, 0, 0};
        const Transform2D turn{d / area, -b / area, -c / area, a / area, 0, 0};
        const Vec2 origin = turn.Apply({-x0, -y0});
        return {turn.a, turn.b, turn.c, turn.d, origin.x, origin.y};
    }
};

} // namespace lantern
