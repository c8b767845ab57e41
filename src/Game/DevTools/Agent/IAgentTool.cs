using System.Diagnostics.CodeAnalysis;
using System.Text.Json.Nodes;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.Agent;

/// <summary>The game modes in which a tool works.</summary>
public enum AgentToolContext { None = 0, Common = 1, VehicleWorkshop = 2, MapWorkshop = 3 }

/// <summary>Lists of tools can leave out dangerous ones.</summary>
public enum AgentToolRisk { Standard = 0, Dangerous = 1 }

/// <summary>A tool that programs can call by its name.</summary>
public interface IAgentTool
{
    string Name { get; }

    /// <summary>Describes the tool in one line.</summary>
    string Description { get; }

    /// <summary>JSON schema of the parameters.</summary>
    string JsonSchema { get; }
    AgentToolContext Context { get; }
    AgentToolRisk Risk { get; }
    int TimeoutMs { get; }

    Task<AgentToolResult> ExecuteAsync(AgentToolCall call, CancellationToken cancellation);
}

public sealed class AgentDelegateTool(string name, string description, string jsonSchema, AgentToolContext context, AgentToolRisk risk, int timeoutMs,
    Func<AgentToolCall, CancellationToken, Task<AgentToolResult>> body) : IAgentTool
{
    public string Name => name;
    public string Description => description;
    public string JsonSchema => jsonSchema;
    public AgentToolContext Context => context;
    public AgentToolRisk Risk => risk;
    public int TimeoutMs => timeoutMs;

    public Task<AgentToolResult> ExecuteAsync(AgentToolCall call, CancellationToken cancellation) => body(call, cancellation);
}

public static class AgentTools
{
    public const int ReadTimeoutMs = 5000, VehicleWriteTimeoutMs = 60000, MapWriteTimeoutMs = 120000;
    public const string EmptySchema = """{"type":"object","properties":{}}""";

    public static IAgentTool Bind(string name, string description, string schema, AgentToolContext context, int timeoutMs,
        Func<AgentToolCall, CancellationToken, Task<AgentToolResult>> body) =>
        new AgentDelegateTool(name, description, schema, context, AgentToolRisk.Standard, timeoutMs, body);

    /// <summary>Builds the JSON schema of a tool's parameters.</summary>
    /// <param name="inputs">As in "name string, count integer".</param>
    /// <param name="required">Names of the required parameters, separated by commas.</param>
    public static string Schema(string inputs, string required = "")
    {
        var properties = new JsonObject();
        foreach (string input in inputs.Split(", ", StringSplitOptions.RemoveEmptyEntries))
            properties[input.Split(' ')[0]] = new JsonObject { ["type"] = input.Split(' ')[1] };
        var schema = new JsonObject { ["type"] = "object", ["properties"] = properties };
        if (required.Length > 0)
            schema["required"] = new JsonArray([.. required.Split(',').Select(static name => JsonValue.Create(name))]);
        return schema.ToJsonString();
    }

    public static bool TryVehicle([NotNullWhen(true)] out VehicleDIYGameMode? mode, out AgentToolResult error)
    {
        bool isActive = VehicleDIYGameMode.TryGetActive(out mode);
        error = AgentToolResult.Fail(isActive
            ? "the vehicle workshop is being loaded. Call again when it is complete."
            : "vehicle workshop is not active. Enter the vehicle workshop (VehicleDIYGameMode) in game first.");
        return mode?.FreeCamSystem is not null;
    }

    public static bool TryMap([NotNullWhen(true)] out MapDIYGameMode? mode, out AgentToolResult error)
    {
        bool isActive = MapDIYGameMode.TryGetActive(out mode);
        error = AgentToolResult.Fail(isActive
            ? "a map is being loaded. Call again when it is complete."
            : "map workshop is not active. Enter the map workshop (MapDIYGameMode) in game first.");
        return mode is { FreeCamSystem: not null, IsLoadingMap: false };
    }

    /// <summary>Creates a tool from a synchronous method.</summary>
    public static IAgentTool Bind(string name, string description, string schema, AgentToolContext context, int timeoutMs, Func<AgentToolCall, WorkshopOpResult> body) =>
        Bind(name, description, schema, context, timeoutMs, (call, _) => Task.FromResult(AgentToolResult.From(body(call))));

    /// <summary>Creates a tool, and builds its JSON schema from a list of parameters.</summary>
    /// <inheritdoc cref="Schema"/>
    public static IAgentTool Bind(AgentToolContext context, string name, string description, string inputs, int timeoutMs,
        Func<AgentToolCall, CancellationToken, Task<AgentToolResult>> body, string required = "") =>
        Bind(name, description, Schema(inputs, required), context, timeoutMs, body);

    /// <inheritdoc cref="Bind(AgentToolContext, string, string, string, int, Func{AgentToolCall, CancellationToken, Task{AgentToolResult}}, string)"/>
    public static IAgentTool Bind(AgentToolContext context, string name, string description, string inputs, int timeoutMs, Func<AgentToolCall, WorkshopOpResult> body, string required = "") =>
        Bind(name, description, Schema(inputs, required), context, timeoutMs, body);
}
