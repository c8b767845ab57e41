/*
 * Exposes the vehicle editor to an agent as a table of named tools, whose handlers translate call
 * arguments into operations of VehicleDIYGameMode. Handlers take one of three routes. Listing
 * saves and browsing the catalog call static methods and need no running mode; reading, saving and
 * focusing go through With, which first obtains the mode from TryVehicle; edits go through Change,
 * which adds a test-drive check on top of With. Failures on these routes come back as results with
 * a message the agent can act on.
 */
using Vantrel.Core.GameMode;
using static Vantrel.Core.Agent.AgentTools;

namespace Vantrel.Core.Agent;

/// <summary>Agent tools for building vehicles. They only call the workshop's own operations.</summary>
public static class VehicleWorkshopToolSet
{
    private const AgentToolContext Here = AgentToolContext.VehicleWorkshop;
    private const int Read = ReadTimeoutMs, Write = VehicleWriteTimeoutMs;

    /// <summary>
    /// The handler named in each entry decides which checks a tool gets, since Bind is not told
    /// about test drives. A new tool that alters the design therefore has to be written with
    /// Change, whatever its time limit here.
    /// </summary>
    public static IAgentTool[] Create() =>
    [
        Bind(Here, "vehicle_state", "vehicle workshop session state (current vehicle, picked part, rebuild status)", "", Read, State),
        Bind(Here, "vehicle_catalog", "browse equipable part assets", "type string, search string, offset integer, count integer, detail boolean", Read, Catalog),
        Bind(Here, "vehicle_rules", "current vehicle part tree as JSON (ruleGuid/parent/slot/transform)", "", Read, Rules),
        Bind(Here, "vehicle_equip", "equip a part (hull first on an empty vehicle)", "itemGuid string, parentRuleGuid string, slotIndex integer, isMain boolean", Write, EquipAsync, "itemGuid"),
        Bind(Here, "vehicle_remove", "remove a part and its nested children", "ruleGuid string", Write, RemoveAsync, "ruleGuid"),
        Bind(Here, "vehicle_transform", "offset a part relative to its slot (any subset of pos/euler/scale)", "ruleGuid string, pos string, euler string, scale string", Write, TransformAsync, "ruleGuid"),
        Bind(Here, "vehicle_props", "a part's editable parameter fields and current values as JSON", "ruleGuid string", Read, Props, "ruleGuid"),
        Bind(Here, "vehicle_set_props", "merge parameter JSON into a part, then rebuild", "ruleGuid string, json string", Write, SetPropsAsync, "ruleGuid"),
        Bind(Here, "vehicle_new", "start a fresh empty vehicle (clears undo history)", "", Write, NewAsync),
        Bind(Here, "vehicle_load", "load a saved vehicle preset", "name string", Write, LoadAsync, "name"),
        Bind(Here, "vehicle_save", "save the current vehicle (needs hull + turret)", "name string, overwrite boolean, thumbnail boolean", Write, SaveAsync, "name"),
        Bind(Here, "vehicle_saves", "list saved vehicle presets", "", Read, Saves),
        Bind(Here, "vehicle_focus", "pick a part and aim the camera at it (pairs with screenshot)", "ruleGuid string, clear boolean", Read, FocusAsync),
        Bind(Here, "vehicle_undo", "undo the last workshop command", "", Write, UndoAsync),
        Bind(Here, "vehicle_redo", "redo the last undone workshop command", "", Write, RedoAsync)
    ];

    public static WorkshopOpResult State(AgentToolCall call) => With(static mode => mode.DescribeState());
    public static WorkshopOpResult Rules(AgentToolCall call) => With(static mode => mode.DescribeRules());
    public static WorkshopOpResult Props(AgentToolCall call) => With(mode => mode.DescribeProps(call.GetString("ruleGuid")));
    /// <summary>
    /// Uses no mode instance, so neither With nor the test-drive check applies.
    /// </summary>
    public static WorkshopOpResult Saves(AgentToolCall call) => VehicleDIYGameMode.DescribeSaves();

    /// <summary>
    /// Omitted paging arguments ask for the first 50 assets in the short form; offset=50 continues
    /// from there.
    /// </summary>
    public static WorkshopOpResult Catalog(AgentToolCall call) =>
        VehicleDIYGameMode.DescribeCatalog(call.GetString("type"), call.GetString("search"), call.GetInt("offset", 0), call.GetInt("count", 50), call.GetBool("detail", false));

    /// <summary>
    /// Only itemGuid is required by the binding. The first part of an empty vehicle has no parent
    /// to name, so parentRuleGuid may be left out; slotIndex then falls back to 0 and isMain to
    /// false.
    /// </summary>
    public static Task<AgentToolResult> EquipAsync(AgentToolCall call, CancellationToken cancellation) =>
        Change(mode => mode.EquipAsync(call.GetString("itemGuid"), call.GetString("parentRuleGuid"), call.GetInt("slotIndex", 0), call.GetBool("isMain", false), cancellation));

    public static Task<AgentToolResult> RemoveAsync(AgentToolCall call, CancellationToken cancellation) => Change(mode => mode.RemovePartAsync(call.GetString("ruleGuid"), cancellation));

    /// <summary>
    /// Omitted vectors stay null, which lets the mode change any subset. With scale=2,2,2 alone,
    /// pos and euler arrive as null and not as zero.
    /// </summary>
    public static Task<AgentToolResult> TransformAsync(AgentToolCall call, CancellationToken cancellation) =>
        Change(mode => mode.SetRuleTransformAsync(call.GetString("ruleGuid"), call.GetVector3("pos"), call.GetVector3("euler"), call.GetVector3("scale"), cancellation));

    /// <summary>
    /// A missing payload becomes an empty string, so the mode receives text in either case and
    /// decides itself how to answer an empty one.
    /// </summary>
    public static Task<AgentToolResult> SetPropsAsync(AgentToolCall call, CancellationToken cancellation) =>
        Change(mode => mode.SetRulePropertiesAsync(call.GetString("ruleGuid"), call.GetJsonPayload() ?? "", cancellation));

    public static Task<AgentToolResult> NewAsync(AgentToolCall call, CancellationToken cancellation) => Change(mode => mode.StartNewVehicleAsync(cancellation));
    public static Task<AgentToolResult> LoadAsync(AgentToolCall call, CancellationToken cancellation) => Change(mode => mode.LoadVehicleAsync(call.GetString("name"), cancellation));

    /// <summary>
    /// Saving goes through With and not Change, because it leaves the design as it is. An existing
    /// name is overwritten only on request, while a thumbnail is requested unless the caller passes
    /// false.
    /// </summary>
    public static Task<AgentToolResult> SaveAsync(AgentToolCall call, CancellationToken cancellation) =>
        With(mode => mode.SaveVehicleAsync(call.GetString("name"), call.GetBool("overwrite", false), call.GetBool("thumbnail", true), cancellation));

    /// <summary>
    /// Only moves the selection and the camera, so it needs no test-drive check. The binding does
    /// not require ruleGuid, since a call with clear=true has no part to name.
    /// </summary>
    public static Task<AgentToolResult> FocusAsync(AgentToolCall call, CancellationToken cancellation) =>
        With(mode => mode.FocusRuleAsync(call.GetString("ruleGuid"), call.GetBool("clear", false), cancellation));

    /// <summary>
    /// Undo and redo alter the design like any other edit, so they too are refused during a test
    /// drive.
    /// </summary>
    public static Task<AgentToolResult> UndoAsync(AgentToolCall call, CancellationToken cancellation) => Change(mode => mode.UndoAsync(cancellation));
    public static Task<AgentToolResult> RedoAsync(AgentToolCall call, CancellationToken cancellation) => Change(mode => mode.RedoAsync(cancellation));

    /// <summary>
    /// Serves the handlers whose operation returns its result directly; a lambda returning a task
    /// selects the other overload. The operation is not run if TryVehicle finds no mode.
    /// </summary>
    private static WorkshopOpResult With(Func<VehicleDIYGameMode, WorkshopOpResult> operation) =>
        TryVehicle(out VehicleDIYGameMode? mode, out AgentToolResult error) ? operation(mode) : WorkshopOpResult.Fail(error.Error);

    /// <summary>Runs an operation that changes the design. Refuses it during a test drive, when the workshop has no vehicle.</summary>
    private static Task<AgentToolResult> Change(Func<VehicleDIYGameMode, Task<WorkshopOpResult>> operation) => With(mode =>
        mode.CurTestDrive.Get() ? Task.FromResult(WorkshopOpResult.Fail("the vehicle is out on a test drive; end that first.")) : operation(mode));

    /// <summary>
    /// Change ends up here as well, since its lambda returns a task. Its refusal is thus converted
    /// by the same call to From as the outcome of a real operation, and a missing mode is reported
    /// before the test drive is even looked at.
    /// </summary>
    private static async Task<AgentToolResult> With(Func<VehicleDIYGameMode, Task<WorkshopOpResult>> operation) =>
        TryVehicle(out VehicleDIYGameMode? mode, out AgentToolResult error) ? AgentToolResult.From(await operation(mode)) : error;
}
