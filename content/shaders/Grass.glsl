// Grass: the vertices' colours with the light and dark lanes that a mower leaves, crossing each other, and single tufts
// where the viewer is near.
@include Lighting
@color _Color 1 1 1 1
@float _LaneWidth 3
@float _LaneContrast 0.06
@float _TuftSize 0.12
@float _TuftContrast 0.03

@vertex
out vec3 world;
out vec3 normal;
out vec4 color;

void main() {
    world = WorldPosition();
    normal = WorldNormal();
    color = vertexColor * _Color;
    gl_Position = worldToClip * vec4(world, 1.0);
}

@fragment
in vec3 world;
in vec3 normal;
in vec4 color;
out vec4 shown;

// -1 on dark lanes and 1 on light ones; it fades where a lane is narrower than a pixel.
float Lane(float place) {
    float wave = sin(place * 3.14159265 / _LaneWidth);
    float width = fwidth(place) / _LaneWidth;
    return clamp(wave / max(width * 3.0, 0.05), -1.0, 1.0) * (1.0 - smoothstep(0.3, 0.9, width));
}

float Scattered(vec2 cell) {
    uvec2 bits = uvec2(ivec2(cell)) * uvec2(1597334673u, 3812015801u);
    return float(((bits.x ^ bits.y) * 1597334673u) >> 16) / 65535.0;
}

// From -1 to 1, changing from tuft to tuft; it fades where one is smaller than a pixel.
float Tufts(vec2 at) {
    vec2 cell = floor(at), share = smoothstep(0.0, 1.0, at - cell);
    float value = mix(mix(Scattered(cell), Scattered(cell + vec2(1, 0)), share.x),
                      mix(Scattered(cell + vec2(0, 1)), Scattered(cell + vec2(1, 1)), share.x), share.y);
    vec2 width = fwidth(at);
    return (value * 2.0 - 1.0) * (1.0 - smoothstep(0.4, 1.2, max(width.x, width.y)));
}

void main() {
    float lanes = (Lane(world.x + world.z * 0.25) + Lane(world.z - world.x * 0.25)) * 0.5;
    vec2 at = world.xz / _TuftSize;
    float tufts = Tufts(at) * 0.6 + Tufts(at * 0.23) * 0.8;
    vec3 surface = Linear(color.rgb * (1.0 + lanes * _LaneContrast + tufts * _TuftContrast));
    shown = vec4(Shown(Hazy(Lit(surface, world, normalize(normal)), world)), 1.0);
}
