/*
 * Fills the debug server's route table and describes it to clients. RegisterRoutes runs from the
 * static constructor, so the table is complete before the first request; Handle in the other part
 * of the class then finds a route by its path, checks its reach and calls the handler. The same
 * table feeds the help text, which clients are told to read first. Plain routes name their handler
 * directly, while tools are passed on by name to the agent adapter.
 */
using System.Text;
using Vantrel.Core.Agent;

namespace Vantrel.Core.DebugServer;

public static partial class GameDebugServer
{
    /// <summary>
    /// Built anew for each request, so routes that were registered later are listed too. It lists
    /// every route, whether or not the current state of the game allows it.
    /// </summary>
    public static void HandleHelp(DebugRequest request)
    {
        var reply = new StringBuilder();
        reply.AppendLine("Quelt game debug API. All endpoints are HTTP GET and return plain text.");
        // The separate list gives the order, as a Dictionary doesn't promise one. Paths are padded
        // to 17 characters: "help" gets 13 spaces and one more before its description, while a
        // longer path pushes its description to the right.
        foreach (string path in _routeOrder)
            reply.AppendLine($"  /{path,-17} {_routes[path].Help}");
        DebugHttpHelper.SendText(request, reply.ToString());
    }

    /// <summary>
    /// The schema comes from the agent tool host, not from the route table, so a route added with
    /// RegisterRoute alone doesn't enter it through this class.
    /// </summary>
    public static void HandleSchema(DebugRequest request) => DebugHttpHelper.SendText(request, AgentToolHost.Instance.ToSchemaJson());

    /// <summary>Introduction to the debug server for an AI agent or a programmer.</summary>
    /// <param name="port">If null, the current or the default port.</param>
    public static string GetAgentPrompt(int? port = null) =>
        $"""
        You are connected to a running Tarnhold (塔恩霍德) Quelt instance via a local HTTP debug API.

        Base URL: http://localhost:{port ?? (IsRunning ? Port : DefaultPort)}/

        Endpoints are HTTP GET (some writes use query or POST) and return plain text.
        Start with GET /help. It lists every endpoint of this session; never assume one that it does not list.

        A typical loop:
        1. GET /help
        2. Inspect with /world_overview, /inspect?path=..., /logs, /ui_tree
        3. Act with /ui_click, /inspect_set, /invoke, /mouse_click, /key_press
        4. Verify with /screenshot (base64 JPEG)

        More may be available when /help lists it: pause and step, the Lua API docs (/lua_api), the vehicle and map workshop tools, editor GM commands (/gm_list, /gm_run) and editor action hosts (/editor_list, /editor_describe, /editor_run for VehicleData, VehicleText, VehicleHitBox and VehicleTrack).

        Use curl or any HTTP client. If you already have dedicated debug tools of the Model Context Protocol, prefer those.
        """;

    /// <summary>Adds a route with the tool's name. Tools that need an open workshop check that themselves.</summary>
    internal static void RegisterTool(string name, string help) => RegisterRoute(name, request => AgentHttpAdapter.Run(request, name), help, CommandScope.Everywhere);

    /// <summary>
    /// The order here is the order in the help. Registering a path again replaces its handler, help
    /// and reach but keeps its place. The help strings are written by hand, so a changed parameter
    /// in a handler must be changed here as well.
    /// </summary>
    private static void RegisterRoutes()
    {
        RegisterRoute("help", HandleHelp, "this text", CommandScope.Everywhere);
        // Without a fourth argument the reach is CommandScope.Offline. Handle checks it before
        // each call and, if the game's state doesn't allow it, replies with an error text instead
        // of running the handler. This applies to the routes that inspect or change objects and to
        // pause and step.
        RegisterRoute("world_overview", EntityHandler.HandleWorldOverview, "list all game entities");
        RegisterRoute("inspect", EntityHandler.HandleInspect, "?path=entity/{id}[/{comp}][/{field}...] or {TypeName}[/{field}...] — reflection-inspect objects");
        RegisterRoute("inspect_set", EntityMutationHandler.HandleSet, "?path=...&value=... — set a field/property (bool/number/enum/string/\"x,y,z\"); no online battles then until the next start");
        RegisterRoute("invoke", EntityMutationHandler.HandleInvoke, "?path=.../{Method}&arg=..&arg=.. — call an instance method with simple-typed args; the same holds, unless it is called Get…, Is…, Has… or Can…");
        RegisterRoute("logs", LogHandler.Handle, "?count=50&module=&level= — recent game logs", CommandScope.Everywhere);
        RegisterRoute("eval", EvalHandler.Handle, "?key= — registered eval getters (empty key lists them)", CommandScope.Everywhere);
        RegisterRoute("lua_api", LuaApiHandler.Handle, "?class=|search= — Lua modding API docs (no params lists classes)", CommandScope.Everywhere);
        RegisterRoute("ui_tree", UIToolkitHandler.HandleTree, "?depth=5&filter= — interface element tree", CommandScope.Everywhere);
        RegisterRoute("ui_inspect", UIToolkitHandler.HandleInspect, "?name=ElementName — inspect one UI element", CommandScope.Everywhere);
        RegisterRoute("ui_click", UIToolkitHandler.HandleClick, "?name=... or ?text=... — click a UI element", CommandScope.Everywhere);
        RegisterRoute("ui_query", UIToolkitHandler.HandleQuery, "?text=...|selector=...|class=...|type=... — find UI elements", CommandScope.Everywhere);
        RegisterRoute("lifecycle", LifecycleHandler.Handle, "?count=100&entity=&event= — entity lifecycle timeline", CommandScope.Everywhere);
        RegisterRoute("lifecycle_toggle", LifecycleHandler.HandleToggle, "toggle lifecycle recording", CommandScope.Everywhere);
        // The name serves as both the path and the tool's name, so it must match the one the agent
        // tools use.
        RegisterTool("screenshot", "?width=960&height=540&hideUi=false — screenshot as base64 JPEG");
        RegisterTool("camera_state", "workshop orbit camera pose");
        RegisterTool("camera_set", "?pivot=x,y,z&distance=&yaw=&pitch=&roll=&mode=&orthographic=&orthoSize=&fov=");
        RegisterTool("camera_orbit", "?yawDelta=&pitchDelta=&distanceDelta=");
        RegisterTool("camera_preset", "?mode=FrontBack|BackFront|LeftRight|RightLeft|TopDown|BottomUp|Free");
        RegisterTool("camera_focus", "?ruleGuid= or ?clear=true or ?pivot=x,y,z");
        RegisterRoute("pause", RuntimePauseHandler.HandlePause, "freeze simulation (global time scale 0, the UI keeps running)");
        // Has a wider reach than pause, so a frozen simulation can still be resumed in a state
        // where pausing is refused.
        RegisterRoute("unpause", RuntimePauseHandler.HandleUnpause, "resume simulation", CommandScope.Everywhere);
        RegisterRoute("step", RuntimePauseHandler.HandleStep, "advance one frame while frozen");
        RegisterRoute("mouse_move", MouseSimHandler.HandleMove, "?x=&y=[&origin=topleft] — move virtual mouse (hover) via the input devices", CommandScope.Everywhere);
        RegisterRoute("mouse_click", MouseSimHandler.HandleClick, "?x=&y=[&button=left&clicks=1] — simulate a real mouse click (full input pipeline)", CommandScope.Everywhere);
        RegisterRoute("mouse_drag", MouseSimHandler.HandleDrag, "?x1=&y1=&x2=&y2=[&duration=0.3&button=left] — press, drag, release", CommandScope.Everywhere);
        RegisterRoute("mouse_scroll", MouseSimHandler.HandleScroll, "?x=&y=[&delta=1] — scroll wheel at position", CommandScope.Everywhere);
        RegisterRoute("key_press", KeyboardSimHandler.HandlePress, "?key=w or leftCtrl,c [&duration=0.1] — press key(s), Key enum names", CommandScope.Everywhere);
        RegisterRoute("key_text", KeyboardSimHandler.HandleText, "?text=... — type text into the focused input field", CommandScope.Everywhere);
        RegisterRoute("gamepad_state", GamepadSimHandler.Handle, "?buttons=south,..&lx=&ly=&rx=&ry=&lt=&rt=[&duration=0.1] — hold gamepad state, then neutral", CommandScope.Everywhere);
        // Called at this point so that any routes they register stand before the schema in the
        // help.
        VehicleWorkshopHandler.Register();
        MapWorkshopHandler.Register();
        RegisterRoute("schema", HandleSchema, "JSON tool schema for workshop/camera agent tools", CommandScope.Everywhere);
    }
}
