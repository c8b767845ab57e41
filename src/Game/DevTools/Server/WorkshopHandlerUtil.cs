namespace Vantrel.Core.DebugServer;

/// <summary>Small things that routes and tools read and write.</summary>
public static class WorkshopHandlerUtil
{
    /// <summary>Reads "x,y,z".</summary>
    public static bool TryParseVector3(string? text, out Vector3 vector)
    {
        float[]? numbers = RequestValueParser.Floats(text);
        vector = numbers is [var x, var y, var z] ? new Vector3(x, y, z) : default;
        return numbers is { Length: 3 };
    }
}
