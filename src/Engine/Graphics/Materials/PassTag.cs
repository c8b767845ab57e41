namespace Vantrel.Engine;

/// <summary>The name of a way to draw, as a number: each stage of the renderer asks every shader for the pass with its tag.</summary>
public readonly record struct PassTag(int Number)
{
    private static readonly Lock Gate = new();
    private static readonly List<string> Names = [];

    /// <summary>The ordinary picture.</summary>
    public static readonly PassTag Forward = Id("Forward");

    /// <summary>Only distances, for shadows.</summary>
    public static readonly PassTag Depth = Id("Depth");

    /// <summary>What of a sky has no sharp edges; see <see cref="SkyPass"/>.</summary>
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
