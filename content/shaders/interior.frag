// The inside of a vehicle. Neither sun nor skylight reach it: it has one lamp, and the light that its walls reflect.
#include "view.glsl"
#include "noise.glsl"
#include "surface.glsl"

void main()
{
    Material m = readMaterial(look.x);
    vec3 color = (texture(_BaseMap, uv) * m._BaseColor * vertexColor).rgb;

    // The lamp's position is in mesh space. The rotation from there to the world follows from the derivatives of both positions.
    vec3 alongX = dFdx(local), alongY = dFdy(local), nearX = dFdx(near), nearY = dFdy(near);
    mat3 ofMesh = mat3(normalize(alongX), normalize(cross(alongX, cross(alongX, alongY))), normalize(cross(alongX, alongY)));
    mat3 ofWorld = mat3(normalize(nearX), normalize(cross(nearX, cross(nearX, nearY))), normalize(cross(nearX, nearY)));
    vec3 way = m._PointLightPosition.xyz - local;
    vec3 light = ofWorld * (normalize(way) * ofMesh);

    vec3 n = normalize(normal);
    float distance = length(way);
    float rest = max(1.0 - distance / m._MaxLightDistance, 0.0);
    float facing = dot(n, light);
    float grime = noise(local.xz * 9.0 + local.y * 5.0) * noise(local.xy * 31.0 + local.z * 17.0);
    float shine = 0.12 * pow(max(dot(n, normalize(light + toViewer(near))), 0.0), 24.0) * step(0.0, facing);
    vec3 lamp = m._PointLightColor.rgb * m._PointLightIntensity * rest * rest;
    vec3 shown = color * (1.0 - 0.35 * grime) * (lamp * (0.3 + 0.12 * facing + 0.8 * max(facing, 0.0)) + 0.025) + lamp * shine;

    // Vertices with a low alpha glow: the bulb, the face of a dial.
    outColor = vec4(mix(color * 5.0, shown, vertexColor.a), 1.0);
}
