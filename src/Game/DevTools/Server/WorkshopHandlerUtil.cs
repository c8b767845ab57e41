/*
 * Turns the text of a request into a vector.
 */
namespace Vantrel.Core.DebugServer;

/// <summary>Helpers for routes and tools.</summary>
public static class WorkshopHandlerUtil
{
    /// <summary>Reads "x,y,z".</summary>
    public static bool TryParseVector3(string? text, out Vector3 vector)
    {
        float[]? numbers = RequestValueParser.Floats(text);
        // Exactly three numbers are required: "1,2" gives false and a zero vector.
        vector = numbers is [var x, var y, var z] ? new Vector3(x, y, z) : default;
        return numbers is { Length: 3 };
    }
}
