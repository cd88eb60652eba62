// For triangles on the screen's surface, as FlatBatch collects them.
@include Frame
@queue transparent
@blend alpha
@cull none
@depth none

#ifdef VERTEX
out vec2 coordinate;
out vec4 color;
out vec4 shape;

void PlaceFlat() {
    coordinate = vertexCoordinate;
    color = vertexColor;
    shape = vertexShape;
    gl_Position = worldToClip * vec4(vertexPosition.xy, 0.0, 1.0);
}
#else
in vec2 coordinate;
in vec4 color;
in vec4 shape;
#endif
