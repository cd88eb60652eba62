// A picture that a projector throws onto ground and water; it fades where the surface turns away.
@include Frame
@queue transparent
@blend alpha
@depth read
@color _Color 1 1 1 1
@texture _MainTex

@vertex
out vec4 thrown;
out vec3 normal;

void main() {
    vec3 world = WorldPosition();
    normal = WorldNormal();
    thrown = worldToProjector * vec4(world, 1.0);
    gl_Position = worldToClip * vec4(world, 1.0);
}

@fragment
in vec4 thrown;
in vec3 normal;
out vec4 shown;

void main() {
    if (any(greaterThan(abs(thrown.xyz), vec3(1.0)))) discard;
    vec3 towards = -vec3(worldToProjector[0].z, worldToProjector[1].z, worldToProjector[2].z);
    float facing = dot(normalize(normal), normalize(towards));
    shown = _Color * texture(_MainTex, (thrown.xy * 0.5 + 0.5) * _MainTex_Window.xy + _MainTex_Window.zw);
    shown.a *= smoothstep(0.0, 0.3, facing);
}
