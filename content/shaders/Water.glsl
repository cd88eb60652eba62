// A calm pond: deep and shallow colour, the sky's reflection towards the horizon, and bright lines that drift on it.
@include Lighting
@queue water
@blend alpha
@cull none
@depth read
@color _Color 0.1 0.5 0.78 0.92
@color _ShallowColor 0.25 0.75 0.9 0.8
@float _WaveLength 1.5

@vertex
out vec3 world;

void main() {
    world = WorldPosition();
    gl_Position = worldToClip * vec4(world, 1.0);
}

@fragment
in vec3 world;
out vec4 shown;

vec2 Scattered(vec2 cell) {
    uvec2 bits = uvec2(ivec2(cell)) * uvec2(1597334673u, 3812015801u);
    uint mixed = (bits.x ^ bits.y) * 1597334673u;
    return vec2(float(mixed >> 16), float(mixed & 65535u)) / 65535.0;
}

// How much nearer the nearest of some wandering points is than the second: 0 on the lines between them.
float Cells(vec2 at) {
    vec2 cell = floor(at);
    float nearest = 8.0, second = 8.0;
    for (int y = -1; y <= 1; ++y) {
        for (int x = -1; x <= 1; ++x) {
            vec2 other = cell + vec2(x, y);
            vec2 middle = other + 0.5 + 0.4 * sin(viewer.w * 0.7 + 6.2831853 * Scattered(other));
            float away = length(middle - at);
            second = min(second, max(away, nearest));
            nearest = min(nearest, away);
        }
    }
    return second - nearest;
}

void main() {
    vec2 at = world.xz / _WaveLength;
    float slow = sin(at.x * 0.9 + viewer.w * 0.6) * sin(at.y * 0.7 - viewer.w * 0.5);
    vec3 normal = normalize(vec3(0.05 * cos(at.x * 2.1 + viewer.w), 1.0, 0.05 * cos(at.y * 1.7 - viewer.w * 1.2)));
    vec3 towards = normalize(viewer.xyz - world);
    float away = length(viewer.xyz - world);

    vec4 water = mix(_Color, _ShallowColor, 0.35 + 0.25 * slow);
    vec3 light = Lit(Linear(water.rgb), world, normal);
    float mirror = 0.05 + 0.6 * pow(1.0 - max(towards.y, 0.0), 4.0);
    light = mix(light, mix(horizon.rgb, zenith.rgb, 0.4), mirror);
    // The net of light shows only here and there, and not where it would be finer than a pixel.
    float lines = 1.0 - smoothstep(0.02, 0.16, Cells(at + 0.25 * vec2(sin(at.y * 1.7), sin(at.x * 1.3))));
    float patches = smoothstep(-0.9, 1.2, sin(at.x * 0.55 + viewer.w * 0.2) + sin(at.y * 0.8 - viewer.w * 0.15));
    light += sunLight.rgb * lines * patches * 0.2 * (1.0 - smoothstep(20.0, 60.0, away));
    vec3 halfway = normalize(towardsSun.xyz + towards);
    light += sunLight.rgb * pow(max(dot(normal, halfway), 0.0), 400.0);
    shown = vec4(Shown(Hazy(light, world)), mix(water.a, 1.0, mirror));
}
