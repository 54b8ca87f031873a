// Registration of vectors, rotations, colours and boxes. The binding adds their operators.

#include "engine/objects/Math.h"
#include "engine/objects/Register.h"

// Expects the registration object c in scope, so it works only inside a registration body, and the
// caller adds the last semicolon. For (3, 4) magnitude gives 5 and sqrMagnitude 25, which is
// enough to compare lengths without a square root.
#define VECTOR_MATHS(V)                                                                                      \
    c.Property<[](V& v) { return glm::length(v); }>("magnitude");                                            \
    c.Property<[](V& v) { return glm::dot(v, v); }>("sqrMagnitude");                                         \
    c.Operation<[](const V& a, const V& b) { return glm::dot(a, b); }>("Dot");                               \
    c.Operation<[](const V& a, const V& b) { return glm::distance(a, b); }>("Distance")

REGISTER_FOREIGN(Vector2, "Vector2")
{
    c.Constructor<float, float>({0.0, 0.0});
    c.Field<&Vector2::x>("x");
    c.Field<&Vector2::y>("y");
    VECTOR_MATHS(Vector2);
    c.Property<[](Vector2& v) { return Normalized(v); }>("normalized");
    // A getter without a parameter needs no vector to read from. It returns a new value each time,
    // so a change to the result cannot alter the constant.
    c.Property<[] { return Vector2(0); }>("zero");
    c.Property<[] { return Vector2(1); }>("one");
}

REGISTER_FOREIGN(Vector3, "Vector3")
{
    c.Constructor<float, float, float>({0.0, 0.0, 0.0});
    c.Field<&Vector3::x>("x");
    c.Field<&Vector3::y>("y");
    c.Field<&Vector3::z>("z");
    VECTOR_MATHS(Vector3);
    c.Property<[](Vector3& v) { return Normalized(v); }>("normalized");
    c.Property<[] { return c_zero; }>("zero");
    c.Property<[] { return c_one; }>("one");
    c.Property<[] { return c_up; }>("up");
    // The opposite directions are negated here rather than written out, so they follow the axes if
    // those constants change.
    c.Property<[] { return -c_up; }>("down");
    c.Property<[] { return c_forward; }>("forward");
    c.Property<[] { return -c_forward; }>("back");
    c.Property<[] { return c_right; }>("right");
    c.Property<[] { return -c_right; }>("left");
    // The order of the arguments matters: (1, 0, 0) with (0, 1, 0) gives (0, 0, 1), and swapping
    // them flips the sign.
    c.Operation<[](const Vector3& a, const Vector3& b) { return glm::cross(a, b); }>("Cross");
    // Lerp also exists for rotations and colours, so its bare address would be ambiguous; the
    // listed parameter types choose the function.
    c.Operation<Overload<Vector3, Vector3, float>(&Lerp)>("Lerp");
    c.Operation<Overload<Vector3, Vector3, float>(&Slerp)>("Slerp");
    c.Operation<Overload<Vector3, Vector3>(&Angle)>("Angle");
    c.Operation<&SignedAngle>("SignedAngle");
    c.Operation<Overload<Vector3, Vector3, float>(&MoveTowards)>("MoveTowards");
}

REGISTER_FOREIGN(Vector4, "Vector4")
{
    c.Constructor<float, float, float, float>({0.0, 0.0, 0.0, 0.0});
    c.Field<&Vector4::x>("x");
    c.Field<&Vector4::y>("y");
    c.Field<&Vector4::z>("z");
    c.Field<&Vector4::w>("w");
    // All four components count, w included: (1, 2, 2, 4) has the magnitude 5.
    VECTOR_MATHS(Vector4);
}

REGISTER_FOREIGN(Quaternion, "Quaternion")
{
    // Scripts pass w last but the C++ constructor takes it first, hence a factory that reorders
    // them. The defaults 0, 0, 0, 1 thus give the identity; passed straight through, they would
    // set z instead of w and make a half turn.
    c.Factory<[](float x, float y, float z, float w) { return Quaternion(w, x, y, z); }>(
        {0.0, 0.0, 0.0, 1.0});
    c.Field<&Quaternion::x>("x");
    c.Field<&Quaternion::y>("y");
    c.Field<&Quaternion::z>("z");
    c.Field<&Quaternion::w>("w");
    c.Property<[](Quaternion& q) { return ToEuler(q); }>("eulerAngles");
    c.Property<[] { return c_identity; }>("identity");
    // Two entries share this name: one takes three separate angles, the other a vector of them.
    c.Operation<Overload<float, float, float>(&FromEuler)>("Euler");
    c.Operation<Overload<Vector3>(&FromEuler)>("Euler");
    c.Operation<&AngleAxis>("AngleAxis");
    // A default argument is not part of a function's address, so the form without an up vector
    // needs its own wrapper.
    c.Operation<[](Vector3 forward) { return LookRotation(forward); }>("LookRotation");
    c.Operation<&LookRotation>("LookRotation");
    c.Operation<&FromToRotation>("FromToRotation");
    // Divides by the squared length, so it also inverts a quaternion that is not of unit length: w
    // = 2 alone becomes 0.5.
    c.Operation<[](const Quaternion& q) { return glm::inverse(q); }>("Inverse");
    c.Operation<Overload<Quaternion, Quaternion, float>(&Lerp)>("Lerp");
    c.Operation<Overload<Quaternion, Quaternion, float>(&Slerp)>("Slerp");
    c.Operation<Overload<Quaternion, Quaternion>(&Angle)>("Angle");
}

REGISTER_FOREIGN(Color, "Color")
{
    c.Constructor<float, float, float, float>({1.0});
    c.Field<&Color::r>("r");
    c.Field<&Color::g>("g");
    c.Field<&Color::b>("b");
    c.Field<&Color::a>("a");
    c.Property<[] { return c_white; }>("white");
    c.Property<[] { return c_black; }>("black");
    c.Property<[] { return c_clear; }>("clear");
    // Only three components are given, so alpha is left to the default of Color.
    c.Property<[] { return Color{1, 0, 0}; }>("red");
    c.Property<[] { return Color{0, 1, 0}; }>("green");
    c.Property<[] { return Color{0, 0, 1}; }>("blue");
    c.Property<[] { return Color{0.5f, 0.5f, 0.5f}; }>("gray");
    // Differs from full red plus full green, so a comparison with (1, 1, 0) fails.
    c.Property<[] { return Color{1, 0.92f, 0.016f}; }>("yellow");
    c.Operation<Overload<Color, Color, float>(&Lerp)>("Lerp");
}

REGISTER_FOREIGN(Rect, "Rect")
{
    c.Constructor<float, float, float, float>({0.0, 0.0, 0.0, 0.0});
    c.Field<&Rect::x>("x");
    c.Field<&Rect::y>("y");
    c.Field<&Rect::width>("width");
    c.Field<&Rect::height>("height");
    // These four are derived from the fields above and have getters only; move or resize a
    // rectangle through its fields.
    c.Property<&Rect::min>("min");
    c.Property<&Rect::max>("max");
    c.Property<&Rect::size>("size");
    c.Property<&Rect::center>("center");
    c.Operation<&Rect::Contains>("Contains");
}

// Indexing a matrix gives a column, not a row. The getter returns a copy, so a change to one
// component takes effect only when the whole column is assigned back. In a transform's matrix,
// column 3 holds the position.
#define MATRIX_COLUMN(name, index)                                                                           \
    c.Property<[](Matrix4& m) { return m[index]; }, [](Matrix4& m, Vector4 column) { m[index] = column; }>(  \
        name, Marks::All)

REGISTER_FOREIGN(Matrix4, "Matrix4")
{
    MATRIX_COLUMN("x", 0);
    MATRIX_COLUMN("y", 1);
    MATRIX_COLUMN("z", 2);
    MATRIX_COLUMN("w", 3);
    // The 1 makes the translation count: a matrix that moves by (5, 0, 0) takes (1, 0, 0) to (6,
    // 0, 0). The resulting w is dropped without a division, which is exact while the last row is
    // 0, 0, 0, 1.
    c.Operation<[](const Matrix4& m, Vector3 point) { return Vector3(m * Vector4(point, 1)); }>(
        "MultiplyPoint");
    // The 0 cancels the translation, so the same matrix leaves (1, 0, 0) as it is; rotation and
    // scale still apply.
    c.Operation<[](const Matrix4& m, Vector3 vector) { return Vector3(m * Vector4(vector, 0)); }>(
        "MultiplyVector");
}

REGISTER(Bounds)
{
    // Callers give the full size but the box stores half of it: a size of (4, 2, 2) becomes
    // extents of (2, 1, 1).
    c.Factory<[](Vector3 center, Vector3 size) { return Bounds{center, size / 2.0f}; }>();
    c.Field<&Bounds::center>("center");
    c.Field<&Bounds::extents>("extents");
    c.Property<&Bounds::size, &Bounds::setSize>("size");
    c.Property<&Bounds::min>("min");
    c.Property<&Bounds::max>("max");
    c.Operation<&Bounds::Contains>("Contains");
    c.Operation<&Bounds::Intersects>("Intersects");
    c.Operation<Overload<Vector3>(&Bounds::Encapsulate)>("Encapsulate");
    c.Operation<Overload<const Bounds&>(&Bounds::Encapsulate)>("Encapsulate");
}

REGISTER(Ray)
{
    c.Constructor<Vector3, Vector3>();
    c.Field<&Ray::origin>("origin");
    c.Field<&Ray::direction>("direction");
    c.Operation<&Ray::GetPoint>("GetPoint");
}
