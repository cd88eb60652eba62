// Mown ground: the vertices' colours with the light and dark lanes that a mower leaves, crossing each other.
@include Lighting
@color _Color 1 1 1 1
@float _LaneWidth 3
@float _LaneContrast 0.06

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

void main() {
    float lanes = (Lane(world.x + world.z * 0.25) + Lane(world.z - world.x * 0.25)) * 0.5;
    vec3 surface = Linear(color.rgb * (1.0 + lanes * _LaneContrast));
    shown = vec4(Shown(Hazy(Lit(surface, world, normalize(normal)), world)), 1.0);
}
