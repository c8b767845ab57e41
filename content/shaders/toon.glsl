// Light in three flat bands, as a painter of cartoons lays it on. Include light.glsl first.
vec3 banded(Surface s)
{
    float sun = max(dot(s.normal, sunDirection.xyz), 0.0) * sunShadow(s.near, s.normal);
    float bands = 0.5 * smoothstep(0.06, 0.1, sun) + 0.35 * smoothstep(0.52, 0.56, sun);
    float open = 0.6 + 0.4 * smoothstep(0.55, 0.6, s.occlusion);
    vec3 around = mix(ambientAt(vec3(0.0, 1.0, 0.0)), ambientAt(vec3(1.0, 0.0, 0.0)), 0.5);
    vec3 view = toViewer(s.near);

    // What turns away from the viewer is inked.
    float ink = 0.3 + 0.7 * smoothstep(0.1, 0.16, abs(dot(s.normal, view)));
    return (s.color * (sunColor.rgb * bands + around * open) + lampLight(s, view, vec3(0.0))) * ink;
}
