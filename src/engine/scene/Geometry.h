// Vectors, rectangles, colours and 2D transforms. On a canvas x grows to the right and y upwards; in the world the
// ground is the x-z plane and y the height.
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
    // Multiplies x by x and y by y; this is not the dot product.
    Vec2 operator*(Vec2 other) const { return {x * other.x, y * other.y}; }
    Vec2& operator+=(Vec2 other) { return *this = *this + other; }
    float Length() const { return std::sqrt(x * x + y * y); }
};

struct Vec3
{
    float x = 0;
    float y = 0;
    float z = 0;

    // Compares exactly, so results of different calculations may differ by rounding.
    bool operator==(const Vec3&) const = default;
    Vec3 operator+(const Vec3& other) const { return {x + other.x, y + other.y, z + other.z}; }
    Vec3 operator-(const Vec3& other) const { return {x - other.x, y - other.y, z - other.z}; }
    Vec3 operator*(float factor) const { return {x * factor, y * factor, z * factor}; }
    Vec3 operator*(const Vec3& other) const { return {x * other.x, y * other.y, z * other.z}; }
    Vec3& operator+=(const Vec3& other) { return *this = *this + other; }
    float Length() const { return std::sqrt(x * x + y * y + z * z); }
};

// A rectangle.
struct Box
{
    Vec2 corner; // lower left
    Vec2 size;

    bool operator==(const Box&) const = default;
    Vec2 Middle() const { return corner + size * 0.5f; }
    bool Contains(Vec2 point) const
    {
        // The left and lower edges belong to the box, the right and upper ones don't, so a point
        // on the border of two adjoining boxes is in one of them. A box from (0, 0) of size (10,
        // 10) contains (0, 0) but not (10, 5). Without a positive width and height it contains
        // nothing.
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
    // Tints channel by channel, alpha included: two alphas of 0.5 give 0.25. Nothing is limited to
    // 1.
    Colour operator*(const Colour& other) const { return {r * other.r, g * other.g, b * other.b, a * other.a}; }
    // Replaces the alpha instead of multiplying it.
    Colour WithAlpha(float alpha) const { return {r, g, b, alpha}; }
};

// Affine transform in 2D: (x, y) -> (a x + c y + x0, b x + d y + y0).
struct Transform2D
{
    // The defaults change nothing. (a, b) is where the x axis goes and (c, d) where the y axis
    // goes; the braced lists below depend on this order.
    float a = 1;
    float b = 0;
    float c = 0;
    float d = 1;
    float x0 = 0;
    float y0 = 0;

    bool operator==(const Transform2D&) const = default;

    static Transform2D Translate(Vec2 offset) { return {1, 0, 0, 1, offset.x, offset.y}; }
    static Transform2D Scale(Vec2 factor) { return {factor.x, 0, 0, factor.y, 0, 0}; }
    // Anticlockwise with y upwards: 90 degrees takes (1, 0) to (0, 1).
    static Transform2D Rotate(float degrees)
    {
        const float radians = degrees * RadiansPerDegree;
        const float cosine = std::cos(radians);
        const float sine = std::sin(radians);
        return {cosine, sine, -sine, cosine, 0, 0};
    }

    Vec2 Apply(Vec2 point) const { return {a * point.x + c * point.y + x0, b * point.x + d * point.y + y0}; }

    // Applies `inner` first.
    Transform2D operator*(const Transform2D& inner) const
    {
        // The order matters: Translate({5, 0}) * Scale({2, 2}) takes (1, 0) to (7, 0), while the
        // reverse product takes it to (12, 0).
        const Vec2 origin = Apply({inner.x0, inner.y0});
        return {a * inner.a + c * inner.b,
                b * inner.a + d * inner.b,
                a * inner.c + c * inner.d,
                b * inner.c + d * inner.d,
                origin.x,
                origin.y};
    }

    // A singular transform has no inverse: the result maps everything to the origin.
    Transform2D Inverse() const
    {
        const float determinant = a * d - b * c;
        // Happens when a scale is 0 in one direction, for example. Only an exact zero is caught; a
        // tiny determinant gives very large values.
        if (determinant == 0)
            return {0, 0, 0, 0, 0, 0};
        const Transform2D linear{d / determinant, -b / determinant, -c / determinant, a / determinant, 0, 0};
        // The offset has to be undone before the linear part, so it goes through the inverted
        // linear part with its sign changed. Doubling and adding 10 takes 2 to 14; the inverse
        // halves and adds -5, which takes 14 back to 2.
        const Vec2 origin = linear.Apply({-x0, -y0});
        return {linear.a, linear.b, linear.c, linear.d, origin.x, origin.y};
    }
};

} // namespace lantern
