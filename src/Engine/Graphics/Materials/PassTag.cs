namespace Vantrel.Engine;

/// <summary>Name of a kind of shader pass, as a number. The renderer asks a shader for the pass with the tag that it needs.</summary>
public readonly record struct PassTag(int Number)
{
    private static readonly Lock Gate = new();
    private static readonly List<string> Names = [];

    /// <summary>Normal drawing.</summary>
    public static readonly PassTag Forward = Id("Forward");

    /// <summary>Depth only, for shadows.</summary>
    public static readonly PassTag Depth = Id("Depth");

    /// <summary>The soft part of a sky, without sun and stars; see <see cref="SkyPass"/>.</summary>
    public static readonly PassTag Soft = Id("Soft");

    public static PassTag Id(string name)
    {
        lock (Gate)
        {
            int number = Names.IndexOf(name);
            if (number < 0)
            {
                number = Names.Count;
                Names.Add(name);
            }

            return new PassTag(number);
        }
    }
}
