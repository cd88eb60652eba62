// Lines and trails: a strip that turns its full width to the viewer. A vertex's normal points along the line and is
// half the line's width long. _Widest is the most that a metre's distance allows, so that a line may pass the viewer.
@include Frame
@queue transparent
@blend alpha
@cull none
@depth read
@color _Color 1 1 1 1
@color _MixColor 1 0.25 0.15 1
@float _MixModifer 0
@float _Widest 1000
@texture _MainTex

@vertex
out vec2 coordinate;
out vec4 color;

void main() {
    vec3 world = WorldPosition();
    vec3 along = WorldDirection(vertexNormal);
    vec3 across = cross(along, viewer.xyz - world);
    float measure = length(across);
    float halfWidth = min(length(along), 0.5 * _Widest * length(viewer.xyz - world));
    if (measure > 0.0) world += across * (halfWidth / measure * (vertexCoordinate.y * 2.0 - 1.0));
    coordinate = vertexCoordinate * _MainTex_Window.xy + _MainTex_Window.zw;
    color = vertexColor * mix(_Color, _MixColor, _MixModifer);
    gl_Position = worldToClip * vec4(world, 1.0);
}

@fragment
in vec2 coordinate;
in vec4 color;
out vec4 shown;

void main() { shown = color * texture(_MainTex, coordinate); }
