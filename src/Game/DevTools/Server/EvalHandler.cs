/*
 * Answers with the text of a registered getter, or lists the keys if none is given. Getters run
 * inside the request, so their values are current, and a failing one yields an error text.
 */
namespace Vantrel.Core.DebugServer;

/// <summary>Route for single values, which programs request by a key.</summary>
public static class EvalHandler
{
    /// <summary>
    /// Ordered, so that the list of keys follows their registration.
    /// </summary>
    private static readonly OrderedDictionary<string, Func<string>> Getters = new()
    {
        ["entity_count"] = static () => $"{GameWorldRunner.World?.Entities.Count ?? 0}",
        ["time"] = static () => $"time={GameTime.Now:F2} frame={GameTime.Frame}"
    };

    /// <summary>Adds or replaces a key.</summary>
    public static void Register(string key, Func<string> getter) => Getters[key] = getter;

    public static void Handle(DebugRequest request)
    {
        string? key = request.Query["key"];
        if (string.IsNullOrEmpty(key))
            DebugHttpHelper.SendText(request, $"Available eval keys:\n{string.Concat(Getters.Keys.Select(static known => $"  {known}\n"))}");
        else
            DebugHttpHelper.SendText(request, Getters.TryGetValue(key, out Func<string>? getter) ? Read(getter) : $"Unknown eval key: {key}");
    }

    private static string Read(Func<string> getter)
    {
        // Turns a getter's exception into a reply, so the client learns the reason as plain text.
        try
        {
            return getter();
        }
        catch (Exception e)
        {
            return $"Error: {e.Message}";
        }
    }
}
