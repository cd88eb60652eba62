// Pictures that face the viewer. All corners lie in the middle; their normals tell, in metres, how far to the right
// and up of it they go. A softness above 0 leaves a disc of
// them, with an edge that fades.
@include Frame
@queue transparent
@blend alpha
@cull none
@depth read
@color _Color 1 1 1 1
@float _Softness 0.3
@texture _MainTex

@vertex
out vec2 coordinate;
out vec2 fromMiddle;
out vec4 color;

void main() {
    float scale = length(WorldDirection(vec3(0.0, 1.0, 0.0)));
    vec3 world = WorldPosition() + (viewerRight.xyz * vertexNormal.x + viewerUp.xyz * vertexNormal.y) * scale;
    fromMiddle = vertexCoordinate * 2.0 - 1.0;
    coordinate = vertexCoordinate * _MainTex_Window.xy + _MainTex_Window.zw;
    color = vertexColor * _Color;
    gl_Position = worldToClip * vec4(world, 1.0);
}

@fragment
in vec2 coordinate;
in vec2 fromMiddle;
in vec4 color;
out vec4 shown;

void main() {
    shown = color * texture(_MainTex, coordinate);
    if (_Softness > 0.0) shown.a *= 1.0 - smoothstep(1.0 - _Softness, 1.0, length(fromMiddle));
}
