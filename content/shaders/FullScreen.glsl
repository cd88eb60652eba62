// One triangle that covers the whole target; `place` runs from 0 to 1 over it.
#ifdef VERTEX
out vec2 place;

void CoverTarget() {
    place = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
    gl_Position = vec4(place * 2.0 - 1.0, 0.0, 1.0);
}
#else
in vec2 place;
#endif
