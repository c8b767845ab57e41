// Draws the module schematic from the ids of schematicid.frag, in display colours with premultiplied alpha.
in vec2 uv;
uniform sampler2D _OrvelTopId;
uniform vec4 _OrvelTopTexel;
uniform vec4 _OrvelTopBounds;
uniform vec4 _OrvelModuleColors[8];
layout(location = 0) out vec4 outColor;

const int Outlined = 128;  // added to the group of a turret or gun
const int GhostState = 3;
const int Around = 12;
const float LineTexels = 2.9;

// Group, module, state, state of a damaged module below.
ivec4 idAt(vec2 texels)
{
    return ivec4(texture(_OrvelTopId, uv + texels * _OrvelTopTexel.zw) * 255.0 + 0.5);
}

void lay(vec3 color, float share)
{
    outColor = mix(outColor, vec4(color, 1.0), share);
}

void main()
{
    outColor = vec4(0.0);
    vec2 place = uv * 2.0 - 1.0;
    if (any(lessThan(place, _OrvelTopBounds.xy)) || any(greaterThan(place, _OrvelTopBounds.zw)))
        return;

    // The more samples of a ring around the pixel belong to something else, the nearer the edge: that gives soft lines.
    ivec4 id = idAt(vec2(0.0));
    float groupEdge = 0.0, moduleEdge = 0.0;
    bool isTurretEdge = id.x >= Outlined;
    int worstBeside = 0;
    for (int i = 0; i < Around; i++)
    {
        float angle = 6.2832 * float(i) / float(Around);
        ivec4 other = idAt(vec2(cos(angle), sin(angle)) * (i % 2 == 0 ? LineTexels : LineTexels * 0.6));
        groupEdge += float(other.x != id.x);
        moduleEdge += float(other.y != id.y);
        isTurretEdge = isTurretEdge || other.x >= Outlined;
        worstBeside = max(worstBeside, other.z);
    }

    groupEdge = min(groupEdge / 4.5, 1.0);
    moduleEdge = min(moduleEdge / 4.0, 1.0);

    if (id.x > 0)
        lay(id.x >= Outlined ? vec3(0.2, 0.24, 0.29) : vec3(0.29, 0.31, 0.33), 0.9);
    if (id.y > 0)
    {
        // Damage further down shows in stripes: a plain colour would pass for the state of what lies on top.
        vec3 color = _OrvelModuleColors[id.z].rgb;
        if (id.w > 0 && id.z < GhostState)
            color = mix(color, _OrvelModuleColors[id.w].rgb, 0.8 * smoothstep(0.2, 0.8, sin((gl_FragCoord.x + gl_FragCoord.y) * 0.55)));
        lay(color * (1.0 - (id.z > 1 ? 0.35 : 0.65) * moduleEdge), 1.0);
    }
    else if (worstBeside > 0)
    {
        // Outside the armour a thin part, such as the barrel, is drawn a little bolder than it is.
        lay(worstBeside > 1 ? _OrvelModuleColors[worstBeside].rgb : vec3(0.95, 0.97, 1.0), id.x == 0 ? moduleEdge : 0.0);
    }

    // No lines over damaged modules, or nothing would be left of a barrel's colour.
    if (id.z <= 1)
        lay(isTurretEdge ? vec3(0.95, 0.97, 1.0) : vec3(0.72, 0.76, 0.8), groupEdge * (isTurretEdge ? 1.0 : id.y > 0 ? 0.0 : 0.8));

    // A long gun fades out instead of being cut off.
    outColor *= 1.0 - smoothstep(0.92, 1.0, max(abs(place.x), abs(place.y)));
}
