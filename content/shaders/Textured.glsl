// The vertex work of surfaces that no light changes.
@include Frame
@color _Color 1 1 1 1
@texture _MainTex

#ifdef VERTEX
out vec2 coordinate;
out vec4 color;
out vec3 world;

void PlaceTextured() {
    world = WorldPosition();
    coordinate = vertexCoordinate * _MainTex_Window.xy + _MainTex_Window.zw;
    color = vertexColor * _Color;
    gl_Position = worldToClip * vec4(world, 1.0);
}
#else
in vec2 coordinate;
in vec4 color;
in vec3 world;
#endif
