/*
 * Keeps the agent tools in a registry by name and runs calls to them. The private constructor
 * fills the registry from four tool sets, and callers share the one object in Instance.
 * ExecuteAsync finds the tool, checks its context if asked, applies the screenshot quota and then
 * waits until the tool completes or its time is up. An exception from the tool becomes a failed
 * AgentToolResult, while cancellation is thrown to the caller. The screenshot count belongs to the
 * shared instance and only BeginTurn resets it, so a limited turn has to start with that call.
 */
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.Agent;

/// <summary>Registry of all agent tools, which also runs them.</summary>
public sealed class AgentToolHost
{
    private const int ScreenshotsPerTurn = 4, MinTimeoutMs = 1000;
    private const string Screenshot = "screenshot";

    private static readonly JsonSerializerOptions Readable = new() { WriteIndented = true, Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    /// <summary>
    /// Keeps the order of registration, which is also the order of the listings and of the schema.
    /// A tool that replaces another takes over its position.
    /// </summary>
    private readonly OrderedDictionary<string, IAgentTool> _tools = [];
    private int _screenshotsThisTurn;
    private bool _limitScreenshots;

    private AgentToolHost() => Register([.. VehicleWorkshopToolSet.Create(), .. MapWorkshopToolSet.Create(), .. CameraToolSet.Create(), .. ScreenshotToolSet.Create()]);

    public static AgentToolHost Instance { get; } = new();

    public IReadOnlyList<IAgentTool> AllTools => _tools.Values;

    /// <summary>The context of the current game mode.</summary>
    public static AgentToolContext CurrentContext() => (GameModeManager.IsValid ? GameModeManager.Instance.GetGameMode() : null) switch
    {
        VehicleDIYGameMode => AgentToolContext.VehicleWorkshop,
        MapDIYGameMode => AgentToolContext.MapWorkshop,
        _ => AgentToolContext.None
    };

    public static string ContextName(AgentToolContext context) => context.ToString();

    /// <summary>Adds a tool, or replaces the one with the same name.</summary>
    public void Register(IAgentTool tool) => _tools[tool.Name] = tool;

    public void Register(IEnumerable<IAgentTool> tools)
    {
        foreach (IAgentTool tool in tools)
            Register(tool);
    }

    public bool TryGet(string name, [System.Diagnostics.CodeAnalysis.MaybeNullWhen(false)] out IAgentTool tool) => _tools.TryGetValue(name, out tool);

    /// <summary>The tools to offer to a program.</summary>
    /// <param name="enforceContext">Leaves out dangerous tools, and those that do not work in the current context.</param>
    public IReadOnlyList<IAgentTool> GetAvailable(bool enforceContext) =>
        enforceContext ? [.. AllTools.Where(static tool => tool.Risk == AgentToolRisk.Standard && IsAvailable(tool))] : AllTools;

    /// <summary>Begins a new turn of the agent: resets the number of screenshots in the turn, and sets whether it is limited.</summary>
    public void BeginTurn(bool limitScreenshots) => (_screenshotsThisTurn, _limitScreenshots) = (0, limitScreenshots);

    public bool TryConsumeScreenshotSlot(out string error)
    {
        // Calls that find a count of 0 to 3 pass and raise it. The fifth finds 4 and is refused,
        // and the count stays at 4 until the next BeginTurn.
        bool isFree = _screenshotsThisTurn < ScreenshotsPerTurn;
        if (isFree)
            _screenshotsThisTurn++;
        error = isFree ? "" : $"screenshot limit {ScreenshotsPerTurn} per turn";
        return isFree;
    }

    /// <summary>Runs a tool, with a timeout. After the timeout the tool continues on its own.</summary>
    public async Task<AgentToolResult> ExecuteAsync(AgentToolCall? call, CancellationToken cancellation, bool enforceContext)
    {
        string name = call?.Name ?? "";
        if (call is null || !TryGet(name, out IAgentTool? tool))
            return AgentToolResult.Fail($"unknown tool '{name}'.");
        if (enforceContext && !IsAvailable(tool))
            return AgentToolResult.Fail($"tool '{name}' is not available in the current workshop.");

        if (name == Screenshot)
        {
            // Has treats null as missing, so only an explicit value, such as false, keeps the
            // interface in the picture. The default is written into the caller's own call object.
            if (enforceContext && !call.Has("hideUi"))
                call.Args["hideUi"] = true;
            // The slot is taken before the tool runs and is not given back, so a screenshot that
            // fails or times out counts too. Without a limit the count is left alone here.
            if (_limitScreenshots && !TryConsumeScreenshotSlot(out string error))
                return AgentToolResult.Fail(error);
        }

        try
        {
            // A tool that declares 5000 ms gets 5 seconds, and one that declares 200 ms is raised
            // to 1 second.
            float seconds = Math.Max(MinTimeoutMs, tool.TimeoutMs) / 1000f;
            float end = GameTime.Now + seconds;
            // Started inside the try block, so that an exception thrown before the tool returns
            // its task also becomes a failed result.
            Task<AgentToolResult> work = tool.ExecuteAsync(call, cancellation);
            await Frame.Until(() => work.IsCompleted || GameTime.Now >= end, cancellation);
            // Tested before the timeout is reported, so a result that arrives in the same frame as
            // the deadline still counts. Awaiting the completed task rethrows the tool's exception
            // for the catch below.
            if (work.IsCompleted)
                return await work;

            // The cancellation token is not triggered here. A caller that tries again at once can
            // have two runs of the same tool in progress.
            work.Forget($"The tool {name}, which took too long,");
            return AgentToolResult.Fail($"timed out after {seconds:0}s.");
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            return AgentToolResult.Fail(e.Message);
        }
    }

    /// <summary>A JSON schema of all tools, for programs.</summary>
    public string ToSchemaJson()
    {
        var document = new JsonObject
        {
            ["version"] = 1,
            ["tools"] = new JsonArray([.. AllTools.Select(static tool => new JsonObject
            {
                ["name"] = tool.Name,
                ["description"] = tool.Description,
                ["context"] = ContextName(tool.Context),
                ["risk"] = tool.Risk.ToString().ToLowerInvariant(),
                ["timeoutMs"] = tool.TimeoutMs,
                ["inputSchema"] = ReadSchema(tool.JsonSchema)
            })])
        };
        return document.ToJsonString(Readable);
    }

    /// <summary>
    /// A map tool is refused in the vehicle workshop, for example, while a Common tool passes in
    /// any game mode.
    /// </summary>
    private static bool IsAvailable(IAgentTool tool) => tool.Context == AgentToolContext.Common || tool.Context == CurrentContext();

    private static JsonNode ReadSchema(string schema)
    {
        try
        {
            return JsonNode.Parse(schema)!;
        }
        catch (JsonException)
        {
            // A schema that cannot be parsed is replaced by one that accepts any object, so that a
            // single malformed tool does not spoil the whole document.
            return new JsonObject { ["type"] = "object" };
        }
    }
}
