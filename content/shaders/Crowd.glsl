// Cut-out pictures of people, which stand in the day's light without shadows of their own.
@include Textured
@queue crowd
@cull none

@vertex
void main() { PlaceTextured(); }

@fragment
out vec4 shown;

void main() {
    vec4 picture = color * texture(_MainTex, coordinate);
    if (picture.a < 0.5) discard;
    vec3 light = Linear(picture.rgb) * (skyLight.rgb + sunLight.rgb * 0.7);
    float away = clamp((length(world - viewer.xyz) - haze.x) * haze.y, 0.0, 1.0);
    shown = vec4(Shown(mix(light, horizon.rgb, away * 0.6)), 1.0);
}
