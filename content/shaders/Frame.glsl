// What every shader may know: the view, the light, and the vertex it works on.
// Light is counted in linear measure; Linear and Shown lead from and to the colours on the screen.

layout(std140) uniform Frame {
    mat4 worldToClip;
    mat4 clipToWorld;
    mat4 worldToShadow[2];
    mat4 worldToProjector;
    vec4 viewer;       // position; seconds
    vec4 viewerRight;
    vec4 viewerUp;
    vec4 towardsSun;   // direction; strength of the shadows
    vec4 sunLight;
    vec4 skyLight;
    vec4 groundLight;
    vec4 zenith;       // colour; cloud cover
    vec4 horizon;
    vec4 haze;         // start; 1 / length; the shadows' far end
    vec4 subject;      // direction from the viewer; distance, or 0 for none
};

vec3 Linear(vec3 color) { return color * color; }
vec3 Shown(vec3 light) { return sqrt(clamp(light, 0.0, 1.0)); }

#ifdef VERTEX
layout(location = 0) in vec3 vertexPosition;
layout(location = 1) in vec4 vertexShape;
#define vertexNormal vertexShape.xyz
layout(location = 2) in vec2 vertexCoordinate;
layout(location = 3) in vec4 vertexColor;

#ifdef SKINNED
layout(location = 4) in vec4 boneWeights;
layout(location = 5) in uvec4 boneIndices;
layout(std140) uniform Bones { vec4 boneRows[240]; };

vec3 Blown(vec3 point) { return point; }
vec3 BlownNormal(vec3 normal) { return normal; }
vec3 Swaying(vec3 world) { return world; }

void Placement(out vec4 x, out vec4 y, out vec4 z) {
    x = y = z = vec4(0.0);
    for (int i = 0; i < 4; ++i) {
        int row = int(boneIndices[i]) * 3;
        x += boneRows[row] * boneWeights[i];
        y += boneRows[row + 1] * boneWeights[i];
        z += boneRows[row + 2] * boneWeights[i];
    }
}
#else
layout(location = 6) in vec4 placementX;
layout(location = 7) in vec4 placementY;
layout(location = 8) in vec4 placementZ;
layout(location = 9) in vec2 wind;  // the mesh's sway and flutter

// Cloth on a pole: waves run out from it and grow.
vec2 Wave(vec3 point) {
    float away = max(abs(point.x) - 0.03, 0.0), phase = away * 7.0 - viewer.w * 8.0 + point.y * 1.5;
    return wind.y * vec2(away * sin(phase), sin(phase) + away * 7.0 * cos(phase));
}
vec3 Blown(vec3 point) { return wind.y > 0.0 ? point + vec3(0.0, 0.0, Wave(point).x) : point; }
vec3 BlownNormal(vec3 normal) {
    return wind.y > 0.0 ? normal - vec3(Wave(vertexPosition).y * normal.z * sign(vertexPosition.x), 0.0, 0.0) : normal;
}

// Plants bend about their feet, each in its own time, and more in a gust that passes over all of them.
vec3 Swaying(vec3 world) {
    if (wind.x <= 0.0) return world;
    float height = world.y - placementY.w, place = placementX.w * 0.31 + placementZ.w * 0.23;
    float gust = 0.65 + 0.35 * sin(viewer.w * 0.6 - place * 0.3);
    vec2 lean = vec2(sin(viewer.w * 1.9 + place) + 0.5, 0.6 * sin(viewer.w * 1.4 + place * 1.7));
    return world + vec3(lean.x, 0.0, lean.y) * (wind.x * gust * height * height);
}

void Placement(out vec4 x, out vec4 y, out vec4 z) {
    x = placementX;
    y = placementY;
    z = placementZ;
}
#endif

// Several shaders draw the same surface in turn: its depth must come out the same each time.
invariant gl_Position;

vec3 WorldPosition() {
    vec4 x, y, z;
    Placement(x, y, z);
    vec4 point = vec4(Blown(vertexPosition), 1.0);
    return Swaying(vec3(dot(x, point), dot(y, point), dot(z, point)));
}

// For directions that are not normals.
vec3 WorldDirection(vec3 direction) {
    vec4 x, y, z;
    Placement(x, y, z);
    return vec3(dot(x.xyz, direction), dot(y.xyz, direction), dot(z.xyz, direction));
}

// The cofactors also turn normals rightly where one axis is squeezed.
vec3 WorldNormal() {
    vec4 x, y, z;
    Placement(x, y, z);
    vec3 a = vec3(x.x, y.x, z.x), b = vec3(x.y, y.y, z.y), c = vec3(x.z, y.z, z.z);
    vec3 normal = BlownNormal(vertexNormal);
    return cross(b, c) * normal.x + cross(c, a) * normal.y + cross(a, b) * normal.z;
}
#endif
