// Force field: a hexagon grid that players can aim through, brightest at grazing angles. UVs are in metres.
#include "view.glsl"
#include "surface.glsl"

// Distance of a position from the nearest edge of its hexagon, from 0 to 0.5, and which hexagon that is.
vec3 comb(vec2 place)
{
    const vec2 pitch = vec2(1.0, 1.7320508);
    vec2 a = mod(place, pitch) - pitch * 0.5, b = mod(place - pitch * 0.5, pitch) - pitch * 0.5;
    vec2 inCell = dot(a, a) < dot(b, b) ? a : b;
    return vec3(0.5 - max(abs(inCell.x), dot(abs(inCell), pitch * 0.5)), place - inCell);
}

void main()
{
    Material m = readMaterial(look.x);
    vec2 place = uv * m._Cells;
    vec3 cell = comb(place);
    float blur = max(length(fwidth(place)), 0.001);
    float wall = (1.0 - smoothstep(0.0, 0.02 + blur, cell.x)) * min(1.0, 0.06 / blur);

    // Rounding can take the cosine past 1, and a power of a negative number gives black dots.
    float rim = pow(max(1.0 - abs(dot(normalize(normal), normalize(near))), 0.0), 3.0);
    float pulse = pow(0.5 + 0.5 * sin(cell.z * 0.9 + sin(cell.y * 1.3) - clock.x * 2.5), 6.0);

    // Dimmer from behind: a player there must still see the enemy.
    float light = (0.03 + 0.35 * wall + 0.7 * rim + 0.07 * pulse) * (gl_FrontFacing ? 1.0 : 0.35);
    outColor = vec4(m._BaseColor.rgb * m._Glow * light, 0.4 * light);
}
