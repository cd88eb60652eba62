// Pictures, rounded boxes and letters, so that a whole canvas can share a draw call. What a vertex's shape means:
//   x > 0  a box of this half width (x), half height (y), corner radius (z) and softness (w); the detail holds the place
//          from its middle (x, y) and the thickness of a frame (z), 0 for a full box
//   x < 0  a letter: the texture's alpha is the distance to its outline. It is drawn up to a distance (y) and fades over
//          a part of it (z); w tells how much the distance changes across the whole texture
// The detail's w says how grey the picture is; 2 leaves only its outline.
@include Flat
@color _Color 1 1 1 1
@float _Grey 0
@texture _MainTex

@vertex
void main() { PlaceFlat(); }

@fragment
out vec4 shown;

float BoxDistance(vec2 place, vec2 halfSize, float radius) {
    vec2 beyond = abs(place) - halfSize + radius;
    return length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - radius;
}

void main() {
    vec4 texel = texture(_MainTex, coordinate * _MainTex_Window.xy + _MainTex_Window.zw);
    vec2 step = fwidth(coordinate);
    float outside = BoxDistance(detail.xy, shape.xy, shape.z);
    float pixel = max(fwidth(outside), 1e-4);

    if (shape.x < 0.0) {
        float width = max((step.x + step.y) * 0.5 * shape.w, shape.z);
        texel = vec4(1.0, 1.0, 1.0, clamp((texel.a - shape.y) / width + 0.5, 0.0, 1.0));
    } else if (shape.x > 0.0) {
        if (detail.z > 0.0) outside = abs(outside + detail.z * 0.5) - detail.z * 0.5;
        float inside = clamp(0.5 - outside / max(pixel, shape.w), 0.0, 1.0);
        texel.a *= shape.w > pixel ? inside * inside * (3.0 - 2.0 * inside) : inside;
    }
    if (detail.w > 1.5) texel.rgb = vec3(1.0);
    shown = color * _Color * texel;
    float grey = max(_Grey, detail.w > 1.5 ? 0.0 : detail.w);
    shown.rgb = mix(shown.rgb, vec3(dot(shown.rgb, vec3(0.3, 0.59, 0.11))), grey);
}
