using System.Text.Json;
using System.Text.Json.Nodes;
using Vantrel.Core.DebugServer;

namespace Vantrel.Core.Agent;

/// <summary>A call of a tool, with its arguments. Numbers may be given as strings, as in the query of a URL.</summary>
public sealed class AgentToolCall
{
    public string Name { get; set; } = "";

    /// <summary>The caller's id for the call.</summary>
    public string Id { get; set; } = "";
    public JsonObject Args { get; set; } = [];

    /// <summary>
    /// Creates a call from a request. Its arguments are those of the query. The body becomes the arguments "json" and "data", unless the
    /// query has them.
    /// </summary>
    public static AgentToolCall FromHttp(DebugRequest request)
    {
        var call = new AgentToolCall();
        foreach (string key in request.Query.AllKeys.OfType<string>())
        {
            string[] values = request.Query.GetValues(key) ?? [];
            call.Args[key] = values.Length == 1 ? values[0] : new JsonArray([.. values.Select(static value => JsonValue.Create(value))]);
        }

        if (DebugHttpHelper.ReadBody(request) is { Length: > 0 } body)
        {
            call.Args.TryAdd("json", body);
            call.Args.TryAdd("data", body);
        }

        return call;
    }

    /// <summary>Whether the argument was given. Null counts as missing.</summary>
    public bool Has(string key) => Args[key] is not null;

    public string GetString(string key, string fallback = "") => TextOf(Args[key]) ?? fallback;
    public int GetInt(string key, int fallback) => RequestValueParser.Int(GetString(key)) ?? fallback;
    public bool GetBool(string key, bool fallback) => GetOptionalBool(key) ?? fallback;
    public float GetFloat(string key, float fallback) => GetOptionalFloat(key) ?? fallback;

    /// <summary>Returns false if the argument is missing, empty or not a number.</summary>
    public bool TryGetFloat(string key, out float value)
    {
        float? given = RequestValueParser.Float(GetString(key));
        value = given ?? 0;
        return given is not null;
    }

    public bool TryGetBool(string key, out bool value) => bool.TryParse(GetString(key), out value);

    public float? GetOptionalFloat(string key) => TryGetFloat(key, out float value) ? value : null;
    public bool? GetOptionalBool(string key) => TryGetBool(key, out bool value) ? value : null;

    /// <summary>Reads "x,y,z".</summary>
    public bool TryGetVector3(string key, out Vector3 vector) => WorkshopHandlerUtil.TryParseVector3(GetString(key), out vector);

    public Vector3 GetVector3Or(string key, Vector3 fallback) => GetVector3(key) ?? fallback;
    public Vector3? GetVector3(string key) => TryGetVector3(key, out Vector3 vector) ? vector : null;

    /// <summary>The argument with JSON content as text, or null.</summary>
    public string? GetJsonPayload() => TextOf(Args["json"] ?? Args["data"]);

    private static string? TextOf(JsonNode? value) => value?.GetValueKind() == JsonValueKind.String ? value.GetValue<string>() : value?.ToJsonString();
}
