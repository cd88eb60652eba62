// A bright gradient from horizon to zenith, the sun's glow and slow flat clouds.
@include Frame
@include FullScreen
@depth none
@cull none

@vertex
void main() { CoverTarget(); }

@fragment
out vec4 shown;

float Hash(vec2 cell) {
    uvec2 bits = uvec2(ivec2(cell)) * uvec2(1597334673u, 3812015801u);
    return float((bits.x ^ bits.y) * 1597334673u >> 8) / 16777216.0;
}

float Noise(vec2 at) {
    vec2 cell = floor(at), part = at - cell;
    part = part * part * (3.0 - 2.0 * part);
    return mix(mix(Hash(cell), Hash(cell + vec2(1, 0)), part.x),
               mix(Hash(cell + vec2(0, 1)), Hash(cell + vec2(1, 1)), part.x), part.y);
}

float Clouds(vec3 direction) {
    vec2 at = direction.xz / (direction.y + 0.12) * 1.3 + vec2(viewer.w * 0.01, 0.0);
    float height = Noise(at) * 0.55 + Noise(at * 2.3 + 7.0) * 0.3 + Noise(at * 5.1 + 3.0) * 0.15;
    return smoothstep(1.0 - zenith.w, 1.12 - zenith.w, height) * smoothstep(0.02, 0.2, direction.y);
}

void main() {
    vec4 far = clipToWorld * vec4(place * 2.0 - 1.0, 1.0, 1.0);
    vec3 direction = normalize(far.xyz / far.w - viewer.xyz);
    float height = max(direction.y, 0.0);
    vec3 light = mix(horizon.rgb, zenith.rgb, 1.0 - pow(1.0 - height, 3.0));
    float towards = max(dot(direction, towardsSun.xyz), 0.0);
    light += sunLight.rgb * (0.25 * pow(towards, 12.0) + smoothstep(0.9985, 0.999, towards));
    light = mix(light, vec3(1.0), Clouds(direction) * 0.8);
    shown = vec4(Shown(light), 1.0);
}
