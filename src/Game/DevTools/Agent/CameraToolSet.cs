using Vantrel.Core.GameMode;

namespace Vantrel.Core.Agent;

/// <summary>Lets programs look around in a workshop.</summary>
public static class CameraToolSet
{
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

    public static WorkshopOpResult Set(AgentToolCall call) => WorkshopCamera.Set(
        call.GetVector3("pivot"), call.GetOptionalFloat("distance"), call.GetOptionalFloat("yaw"), call.GetOptionalFloat("pitch"), call.GetOptionalFloat("roll"),
        call.GetString("mode"), call.GetOptionalBool("orthographic"), call.GetOptionalFloat("orthoSize"), call.GetOptionalFloat("fov"));

    public static WorkshopOpResult Orbit(AgentToolCall call) =>
        WorkshopCamera.Orbit(call.GetFloat("yawDelta", 0), call.GetFloat("pitchDelta", 0), call.GetFloat("distanceDelta", 0));

    public static WorkshopOpResult Preset(AgentToolCall call) => WorkshopCamera.Preset(call.GetString("mode"));

    public static async Task<AgentToolResult> FocusAsync(AgentToolCall call, CancellationToken cancellation) =>
        VehicleDIYGameMode.TryGetActive(out VehicleDIYGameMode? vehicle)
            ? AgentToolResult.From(await vehicle.FocusRuleAsync(call.GetString("ruleGuid"), call.GetBool("clear", false), cancellation))
            : AgentToolResult.Fail("workshop camera is not ready.");
}
