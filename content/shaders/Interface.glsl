// Pictures and rounded panels. A shape of (half width, half height, radius, softness), in pixels, cuts the corners of
// the quad whose texture coordinates run from 0 to 1; a radius below 0 or a width of 0 leaves it whole.
@include Flat
@color _Color 1 1 1 1
@texture _MainTex

@vertex
void main() { PlaceFlat(); }

@fragment
out vec4 shown;

void main() {
    shown = color * _Color * texture(_MainTex, coordinate * _MainTex_Window.xy + _MainTex_Window.zw);
    if (shape.x > 0.0 && shape.z >= 0.0) {
        vec2 beyond = abs(coordinate * 2.0 - 1.0) * shape.xy - shape.xy + shape.z;
        float edge = length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - shape.z;
        shown.a *= clamp(0.5 - edge / max(shape.w, 1.0), 0.0, 1.0);
    }
}
