// Leaves nothing but depth, for the sun's shadow map.
@include Frame
@cull none

@vertex
void main() {
    gl_Position = worldToClip * vec4(WorldPosition(), 1.0);
}

@fragment
void main() {}
