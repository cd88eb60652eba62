// For triangles on the screen's surface, as FlatBatch collects them.
@include Frame
@queue transparent
@blend alpha
@cull none
@depth none

#ifdef VERTEX
layout(location = 4) in vec4 vertexDetail;
out vec2 coordinate;
out vec4 color;
out vec4 shape;
out vec4 detail;

void PlaceFlat() {
    coordinate = vertexCoordinate;
    color = vertexColor;
    shape = vertexShape;
    detail = vertexDetail;
    gl_Position = worldToClip * vec4(vertexPosition.xy, 0.0, 1.0);
}
#else
in vec2 coordinate;
in vec4 color;
in vec4 shape;
in vec4 detail;
#endif
