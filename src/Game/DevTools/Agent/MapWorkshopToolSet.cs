/*
 * Exposes the map editor to an agent as a table of named tools. Create binds each tool name to one
 * of the handlers here; a handler reads its arguments from the AgentToolCall by name and passes
 * them to MapDIYGameMode, which does the actual work. Handlers that need a running mode go through
 * one of the two With overloads, which ask TryMap for it and turn a refusal into a failed result.
 * The class keeps no state between calls, so whatever one tool leaves behind for the next lives in
 * the mode.
 */
using Vantrel.Core.GameMode;
using static Vantrel.Core.Agent.AgentTools;

namespace Vantrel.Core.Agent;

/// <summary>Agent tools for building maps. They only call the workshop's own operations.</summary>
public static class MapWorkshopToolSet
{
    private const AgentToolContext Here = AgentToolContext.MapWorkshop;
    private const int Read = ReadTimeoutMs, Write = MapWriteTimeoutMs;

    /// <summary>
    /// Parameter names occur in places that the compiler does not compare: the schema string, the
    /// optional last argument and the literals in the handlers. If ruleGuid is renamed in one of
    /// them, the others must follow, or a handler looks up an argument that the schema no longer
    /// offers. Handlers come in two shapes, synchronous ones and asynchronous ones that also take a
    /// cancellation token.
    /// </summary>
    public static IAgentTool[] Create() =>
    [
        Bind(Here, "map_state", "map workshop session state (current map, item count, scene settings)", "", Read, State),
        Bind(Here, "map_catalog", "browse placeable map assets", "search string, offset integer, count integer, detail boolean", Read, Catalog),
        Bind(Here, "map_items", "list placed items with transforms", "offset integer, count integer", Read, Items),
        Bind(Here, "map_place", "place an asset in the scene", "itemGuid string, pos string, euler string, scale string", Write, PlaceAsync, "itemGuid,pos"),
        Bind(Here, "map_delete", "delete placed items", "ruleGuids string", Write, Delete, "ruleGuids"),
        Bind(Here, "map_duplicate", "duplicate placed items", "ruleGuids string", Write, DuplicateAsync, "ruleGuids"),
        Bind(Here, "map_transform", "move/rotate/scale a placed item (any subset)", "ruleGuid string, pos string, euler string, scale string", Write, Transform, "ruleGuid"),
        Bind(Here, "map_props", "a placed item's property JSON (transform fields are informational)", "ruleGuid string", Read, Props, "ruleGuid"),
        Bind(Here, "map_set_props", "merge property JSON into a placed item (use map_transform for pose)", "ruleGuid string, json string", Write, SetPropsAsync, "ruleGuid"),
        Bind(Here, "map_scene_settings", "read or update scene settings", "season string, ocean boolean, oceanHeight number, vehicleTypes string", Read, SceneSettings),
        Bind(Here, "map_save", "save the map (needs TeamA/TeamB start points + patrol point tags)", "name string, overwrite boolean", Write, Save, "name"),
        Bind(Here, "map_load", "load a saved map", "name string", Write, LoadAsync, "name"),
        Bind(Here, "map_maps", "list saved maps", "", Read, Maps),
        Bind(Here, "map_new", "clear the scene and start a fresh map", "", Write, NewAsync),
        Bind(Here, "map_apply_data", "rebuild the whole scene from a full DIYMapUserDefined JSON", "data string, json string", Write, ApplyDataAsync),
        Bind(Here, "map_navmesh", "rebuild the navigation mesh", "", Write, NavMesh),
        Bind(Here, "map_undo", "undo the last map command", "", Write, UndoAsync),
        Bind(Here, "map_redo", "redo the last undone map command", "", Write, RedoAsync)
    ];

    public static WorkshopOpResult State(AgentToolCall call) => With(static mode => mode.DescribeState());
    /// <summary>
    /// Without arguments this asks for 100 items from offset 0; offset=100 then asks for the
    /// following page.
    /// </summary>
    public static WorkshopOpResult Items(AgentToolCall call) => With(mode => mode.DescribeItems(call.GetInt("offset", 0), call.GetInt("count", 100)));
    public static WorkshopOpResult Props(AgentToolCall call) => With(mode => mode.DescribeProps(call.GetString("ruleGuid")));
    /// <summary>
    /// DescribeMaps is static, so this handler skips With and does not depend on TryMap finding a
    /// mode.
    /// </summary>
    public static WorkshopOpResult Maps(AgentToolCall call) => MapDIYGameMode.DescribeMaps();
    public static WorkshopOpResult Delete(AgentToolCall call) => With(mode => mode.DeleteByGuids(call.GetString("ruleGuids")));
    public static WorkshopOpResult Save(AgentToolCall call) => With(mode => mode.SaveMapChecked(call.GetString("name"), call.GetBool("overwrite", false)));
    public static WorkshopOpResult NavMesh(AgentToolCall call) => With(static mode => mode.RebuildNavMesh());

    public static WorkshopOpResult Catalog(AgentToolCall call) =>
        MapDIYGameMode.DescribeCatalog(call.GetString("search"), call.GetInt("offset", 0), call.GetInt("count", 50), call.GetBool("detail", false));

    /// <summary>
    /// Each vector is passed on even when it is null, so the mode can tell an omitted part from a
    /// given one. With only euler=0,90,0, pos and scale arrive as null. Defaults like those in
    /// PlaceAsync would overwrite the parts that the caller left out.
    /// </summary>
    public static WorkshopOpResult Transform(AgentToolCall call) =>
        With(mode => mode.TransformItem(call.GetString("ruleGuid"), call.GetVector3("pos"), call.GetVector3("euler"), call.GetVector3("scale")));

    /// <summary>
    /// The optional getters keep an omitted ocean or oceanHeight distinct from false or 0, so a
    /// call that gives only season does not also ask for the ocean to be switched off.
    /// </summary>
    public static WorkshopOpResult SceneSettings(AgentToolCall call) =>
        With(mode => mode.ApplySceneSettings(call.GetString("season"), call.GetOptionalBool("ocean"), call.GetOptionalFloat("oceanHeight"), call.GetString("vehicleTypes")));

    /// <summary>
    /// A new item has no earlier pose to keep, so missing parts get neutral values: pos=1,2,3 alone
    /// places it at (1, 2, 3) without rotation and at scale one. The position has no sensible
    /// default, so a null there fails before the mode is asked to place anything.
    /// </summary>
    public static Task<AgentToolResult> PlaceAsync(AgentToolCall call, CancellationToken cancellation) => With(mode => call.GetVector3("pos") is { } place
        ? mode.PlaceAsync(call.GetString("itemGuid"), place, call.GetVector3("euler") ?? Vector3.Zero, call.GetVector3("scale") ?? Vector3.One, cancellation)
        : Task.FromResult(WorkshopOpResult.Fail("pass pos=x,y,z for the placement position.")));

    public static Task<AgentToolResult> DuplicateAsync(AgentToolCall call, CancellationToken cancellation) => With(mode => mode.DuplicateByGuidsAsync(call.GetString("ruleGuids"), cancellation));

    public static Task<AgentToolResult> SetPropsAsync(AgentToolCall call, CancellationToken cancellation) =>
        With(mode => mode.SetItemPropertiesAsync(call.GetString("ruleGuid"), call.GetJsonPayload(), cancellation));

    public static Task<AgentToolResult> LoadAsync(AgentToolCall call, CancellationToken cancellation) => With(mode => mode.LoadMapByNameAsync(call.GetString("name"), cancellation));
    public static Task<AgentToolResult> NewAsync(AgentToolCall call, CancellationToken cancellation) => With(mode => mode.StartNewMapAsync(cancellation));
    public static Task<AgentToolResult> ApplyDataAsync(AgentToolCall call, CancellationToken cancellation) => With(mode => mode.ApplyMapDataAsync(call.GetJsonPayload(), cancellation));
    public static Task<AgentToolResult> UndoAsync(AgentToolCall call, CancellationToken cancellation) => With(mode => mode.UndoAsync(cancellation));
    public static Task<AgentToolResult> RedoAsync(AgentToolCall call, CancellationToken cancellation) => With(mode => mode.RedoAsync(cancellation));

    /// <summary>
    /// For operations that finish at once. The compiler chooses between the overloads by what the
    /// lambda returns, a result or a task of one. Only the error text of TryMap is carried over,
    /// because this overload returns the other result type.
    /// </summary>
    private static WorkshopOpResult With(Func<MapDIYGameMode, WorkshopOpResult> operation) =>
        TryMap(out MapDIYGameMode? mode, out AgentToolResult error) ? operation(mode) : WorkshopOpResult.Fail(error.Error);

    /// <summary>
    /// Awaits the operation and converts its outcome for the agent. Being async, it delivers an
    /// exception from the operation through the returned task and not at the call.
    /// </summary>
    private static async Task<AgentToolResult> With(Func<MapDIYGameMode, Task<WorkshopOpResult>> operation) =>
        TryMap(out MapDIYGameMode? mode, out AgentToolResult error) ? AgentToolResult.From(await operation(mode)) : error;
}
