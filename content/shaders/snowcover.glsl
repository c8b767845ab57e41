// Snow that lies on a map all winter; see SnowCover.cs.
uniform float _SnowCover;

// up: how far the surface faces the sky. drifts: from 0 to 1, where it is blown away.
vec3 underSnow(vec3 color, float up, float drifts)
{
    return mix(color, vec3(0.6, 0.62, 0.66), _SnowCover * smoothstep(0.0, 0.12, up - 0.38 - 0.36 * drifts));
}
