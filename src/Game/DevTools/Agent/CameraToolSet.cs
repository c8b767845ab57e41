/*
 * Defines the tools with which an agent reads and moves the workshop camera, and turns their text
 * arguments into calls of WorkshopCamera. Create binds each tool to a handler; the synchronous
 * ones return a WorkshopOpResult, which Bind converts, while FocusAsync converts its own. Focusing
 * depends on the active workshop: the vehicle mode handles it itself, and otherwise FocusMap does.
 */
using Vantrel.Core.GameMode;

namespace Vantrel.Core.Agent;

/// <summary>Agent tools for the camera of the workshops.</summary>
public static class CameraToolSet
{
    /// <summary>
    /// The names in each schema have to match the keys that the handlers read, because a misspelt
    /// argument is not reported but treated as missing.
    /// </summary>
    public static IAgentTool[] Create() =>
    [
        AgentTools.Bind("camera_state", "workshop orbit camera pose", AgentTools.EmptySchema, AgentToolContext.Common, AgentTools.ReadTimeoutMs, static _ => WorkshopCamera.Describe()),
        AgentTools.Bind("camera_set", "set workshop camera pose (any subset)",
            AgentTools.Schema("pivot string, distance number, yaw number, pitch number, roll number, mode string, orthographic boolean, orthoSize number, fov number"),
            AgentToolContext.Common, AgentTools.ReadTimeoutMs, Set),
        AgentTools.Bind("camera_orbit", "relative yaw/pitch/distance", AgentTools.Schema("yawDelta number, pitchDelta number, distanceDelta number"),
            AgentToolContext.Common, AgentTools.ReadTimeoutMs, Orbit),
        AgentTools.Bind("camera_preset", "snap to a named view (FrontBack, TopDown, ...)", AgentTools.Schema("mode string", required: "mode"),
            AgentToolContext.Common, AgentTools.ReadTimeoutMs, Preset),
        AgentTools.Bind("camera_focus", "pick a part/item and frame the camera", AgentTools.Schema("ruleGuid string, clear boolean, pivot string"),
            AgentToolContext.Common, AgentTools.ReadTimeoutMs, FocusAsync)
    ];

    /// <summary>
    /// Numbers that are missing or unreadable are passed as null, not 0, so a call with only yaw=90
    /// hands over no other number. A missing mode becomes an empty string.
    /// </summary>
    public static WorkshopOpResult Set(AgentToolCall call) => WorkshopCamera.Set(
        call.GetVector3("pivot"), call.GetOptionalFloat("distance"), call.GetOptionalFloat("yaw"), call.GetOptionalFloat("pitch"), call.GetOptionalFloat("roll"),
        call.GetString("mode"), call.GetOptionalBool("orthographic"), call.GetOptionalFloat("orthoSize"), call.GetOptionalFloat("fov"));

    /// <summary>
    /// Here 0 is a fitting default because the values are relative: yawDelta=15 alone leaves pitch
    /// and distance with a change of 0.
    /// </summary>
    public static WorkshopOpResult Orbit(AgentToolCall call) =>
        WorkshopCamera.Orbit(call.GetFloat("yawDelta", 0), call.GetFloat("pitchDelta", 0), call.GetFloat("distanceDelta", 0));

    public static WorkshopOpResult Preset(AgentToolCall call) => WorkshopCamera.Preset(call.GetString("mode"));

    public static async Task<AgentToolResult> FocusAsync(AgentToolCall call, CancellationToken cancellation)
    {
        if (!WorkshopCamera.TryGet(out _, out string error))
            return AgentToolResult.Fail(error);

        (string ruleGuid, bool clear) = (call.GetString("ruleGuid"), call.GetBool("clear", false));
        // The vehicle workshop takes precedence and does not receive the pivot, which only
        // FocusMap uses.
        return VehicleDIYGameMode.TryGetActive(out VehicleDIYGameMode? vehicle)
            ? AgentToolResult.From(await vehicle.FocusRuleAsync(ruleGuid, clear, cancellation))
            : AgentToolResult.From(FocusMap(ruleGuid, clear, call.GetVector3("pivot")));
    }

    /// <summary>
    /// Points the camera of the map workshop at an item or a position. The camera does not stay focused on it, so with <paramref name="clear"/>
    /// nothing happens.
    /// </summary>
    public static WorkshopOpResult FocusMap(string ruleGuid, bool clear, Vector3? pivot)
    {
        if (!MapDIYGameMode.TryGetActive(out MapDIYGameMode? map))
            return WorkshopOpResult.Fail("workshop camera is not ready.");
        // Comes before the other cases, so clear=true together with a pivot still leaves the
        // camera where it is.
        if (clear)
            return WorkshopOpResult.Success("ok pick cleared");
        // A pivot wins over ruleGuid. One that cannot be parsed arrives as null, and then ruleGuid
        // decides.
        if (pivot is not null)
            return WorkshopCamera.Set(pivot, distance: null, yaw: null, pitch: null, roll: null, mode: null, orthographic: null, orthoSize: null, fov: null);
        // Looked up before the camera is touched, so an unknown ruleGuid fails without moving the
        // view.
        if (map.GetItemByRuleGuid(ruleGuid) is not { } item)
            return WorkshopOpResult.Fail($"no placed item with ruleGuid '{ruleGuid}'. See /map_items.");

        map.FocusItems([item]);
        return WorkshopOpResult.Success($"ok focused {ruleGuid}");
    }
}
