// Flat or smooth surfaces in the colours of their vertices: most of the scenery.
@include Lighting
@color _Color 1 1 1 1
@color _EmisColor 0 0 0 1
@float _Gloss 0
@texture _MainTex

@vertex
out vec3 world;
out vec3 normal;
out vec4 color;
out vec2 coordinate;

void main() {
    world = WorldPosition();
    normal = WorldNormal();
    color = vertexColor * _Color;
    coordinate = vertexCoordinate * _MainTex_Window.xy + _MainTex_Window.zw;
    gl_Position = worldToClip * vec4(world, 1.0);
}

@fragment
in vec3 world;
in vec3 normal;
in vec4 color;
in vec2 coordinate;
out vec4 shown;

void main() {
#ifdef THINNED
    // Leaves dissolve on the last metres, so that a camera may pass through a tree.
    float grain = fract(52.98 * fract(dot(gl_FragCoord.xy, vec2(0.0671, 0.00584))));
    vec3 away = world - viewer.xyz;
    if (length(away) < 1.0 + 2.0 * grain) discard;
    // A round window opens in those that would hide the camera's subject.
    float along = dot(away, subject.xyz);
    if (along < subject.w - 0.5 && length(away - along * subject.xyz) < along * (0.1 + 0.08 * grain)) discard;
#endif
    vec3 facing = normalize(normal);
    vec3 surface = Linear(color.rgb * texture(_MainTex, coordinate).rgb);
    vec3 light = Lit(surface, world, facing) + Linear(_EmisColor.rgb);
    if (_Gloss > 0.0) {
        vec3 halfway = normalize(towardsSun.xyz + normalize(viewer.xyz - world));
        light += sunLight.rgb * (_Gloss * pow(max(dot(facing, halfway), 0.0), 48.0));
    }
    shown = vec4(Shown(Hazy(light, world)), 1.0);
}
