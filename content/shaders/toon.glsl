// Cel shading in three flat bands. Include light.glsl first.
vec3 banded(Surface s)
{
    float sun = max(dot(s.normal, sunDirection.xyz), 0.0) * sunShadow(s.near, s.normal);
    float bands = 0.5 * smoothstep(0.06, 0.1, sun) + 0.35 * smoothstep(0.52, 0.56, sun);
    float open = 0.6 + 0.4 * smoothstep(0.55, 0.6, s.occlusion);
    vec3 around = mix(ambientAt(vec3(0.0, 1.0, 0.0)), ambientAt(vec3(1.0, 0.0, 0.0)), 0.5);
    vec3 view = toViewer(s.near);

    // Surfaces that turn away from the viewer are inked.
    float ink = 0.3 + 0.7 * smoothstep(0.1, 0.16, abs(dot(s.normal, view)));
    return (s.color * (sunColor.rgb * bands + around * open) + lampLight(s, view, vec3(0.0))) * ink;
}

// Cel shading for machines. They consist of flat plates, which gentle bands would leave as they are. They get bold ones: warm
// light, a middle tone and blue shade, on stronger colours, with ink in the corners and along the edges.
vec3 poster(Surface s)
{
    float sun = max(dot(s.normal, sunDirection.xyz), 0.0) * smoothstep(0.4, 0.6, sunShadow(s.near, s.normal));
    vec3 bands = vec3(0.15, 0.16, 0.22) * smoothstep(0.1, 0.12, sun) + vec3(0.85, 0.8, 0.74) * smoothstep(0.56, 0.58, sun);
    vec3 around = mix(ambientAt(vec3(0.0, 1.0, 0.0)), ambientAt(vec3(1.0, 0.0, 0.0)), 0.5) * vec3(0.7, 0.8, 1.2);
    vec3 view = toViewer(s.near);
    vec3 color = max(mix(vec3(dot(s.color, vec3(0.3, 0.6, 0.1))), s.color, 1.22), 0.0);

    // Light of lamps has no brightest band: each band is three times as bright as the one before.
    vec3 lamp = lampLight(Surface(s.near, s.normal, vec3(1.0), 1.0, 0.0, 1.0), view, vec3(0.0));
    float strength = max(dot(lamp, vec3(0.3, 0.6, 0.1)), 0.0001);
    lamp *= pow(3.0, round(log(strength) / log(3.0))) / strength;

    // Fade the ink with the distance: from afar, every pixel is an edge.
    float edge = smoothstep(0.34, 0.5, length(fwidth(s.normal))) * (1.0 - smoothstep(0.04, 0.12, length(fwidth(s.near))));
    float rim = 1.0 - smoothstep(0.1, 0.16, abs(dot(s.normal, view))), corner = 1.0 - smoothstep(0.4, 0.45, s.occlusion);
    float ink = 1.0 - 0.88 * max(max(edge, rim), 0.7 * corner);
    return color * (sunColor.rgb * bands + around + lamp) * ink;
}
