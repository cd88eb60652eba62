// Sun with soft shadows, light from sky and ground, and the haze of the distance.
@include Frame

#ifdef FRAGMENT
uniform sampler2DShadow shadowMap;

float ShadowIn(int cascade, vec3 place) {
#if SHADOW_SAMPLES > 0
    vec2 texel = 1.0 / vec2(textureSize(shadowMap, 0));
    // The near cascade's texels are small: its samples spread wider for the same softness.
    vec2 spread = texel * (cascade == 0 ? 1.6 : 1.0);
    float sum = 0.0;
    const float reach = float(SHADOW_SAMPLES - 1) * 0.5;
    for (int i = 0; i < SHADOW_SAMPLES; ++i) {
        for (int j = 0; j < SHADOW_SAMPLES; ++j) {
            sum += texture(shadowMap, vec3(place.xy + (vec2(i, j) - reach) * spread, place.z));
        }
    }
    return sum / float(SHADOW_SAMPLES * SHADOW_SAMPLES);
#else
    return 1.0;
#endif
}

// 1 in the sun, 0 in full shadow.
float SunReaching(vec3 world, vec3 normal) {
#if SHADOW_SAMPLES > 0
    float away = length(world - viewer.xyz);
    vec3 lifted = world + normal * (0.01 + 0.0006 * away);
    vec3 near = (worldToShadow[0] * vec4(lifted, 1.0)).xyz;
    vec2 inside = min(near.xy, vec2(0.5, 1.0) - near.xy);
    float share = clamp(min(min(inside.x * 2.0, inside.y), 1.0 - near.z) * 20.0 - 0.2, 0.0, 1.0);
    float lit = 1.0;
    if (share > 0.0) lit = ShadowIn(0, near);
    if (share < 1.0) {
        vec3 wide = (worldToShadow[1] * vec4(lifted, 1.0)).xyz;
        float fade = smoothstep(0.8, 1.0, away / haze.z);
        lit = mix(mix(ShadowIn(1, wide), 1.0, fade), lit, share);
    }
    return mix(1.0, lit, towardsSun.w);
#else
    return 1.0;
#endif
}

vec3 AmbientLight(vec3 normal) { return mix(groundLight.rgb, skyLight.rgb, normal.y * 0.5 + 0.5); }

vec3 Lit(vec3 color, vec3 world, vec3 normal) {
    float sun = max(dot(normal, towardsSun.xyz), 0.0);
    if (sun > 0.0) sun *= SunReaching(world, normal);
    return color * (AmbientLight(normal) + sunLight.rgb * sun);
}

vec3 Hazy(vec3 light, vec3 world) {
    float away = clamp((length(world - viewer.xyz) - haze.x) * haze.y, 0.0, 1.0);
    return mix(light, horizon.rgb, away * away * 0.5 + away * 0.3);
}
#endif
