namespace Vantrel.Engine;

/// <summary>Who is to find a way, and how finely the ground is looked at. The defaults fit a tank.</summary>
public sealed class NavSettings
{
    /// <summary>Metres that the middle of whoever drives stays away from walls and ledges.</summary>
    public float AgentRadius = 4;

    /// <summary>Free height that it needs.</summary>
    public float AgentHeight = 2;

    /// <summary>The steepest ground that it climbs, in degrees.</summary>
    public float AgentSlope = 12;

    /// <summary>The highest step that it takes.</summary>
    public float AgentClimb = 0.2f;

    /// <summary>Side of the cells that the ground is cut into.</summary>
    public float VoxelSize = 2;

    /// <summary>Cells along the side of a tile. No piece of the mesh reaches across the border of two.</summary>
    public int TileSize = 512;

    /// <summary>The layers of ground and obstacles, as a mask.</summary>
    public int Layers = ~0;

    public float SeaLevel = float.NegativeInfinity;

    /// <summary>Water up to this deep is ground.</summary>
    public float WadingDepth = 1;

    /// <summary>Water that is too deep to wade and not this deep is <see cref="NavArea.Shallows"/>.</summary>
    public float Draught;

    /// <summary>Islands smaller than this many square metres are left out: roofs, the insides of houses.</summary>
    public float MinArea = 400;
}

/// <summary>Kinds of ground. A mask of areas has the bit <c>1 &lt;&lt; area</c> for each.</summary>
public static class NavArea
{
    public const int Walkable = 0;
    public const int NotWalkable = 1;
    public const int Jump = 2;
    public const int Water = 3;

    /// <summary>Where what drives would drown and what sails would run aground: only for those who can do both.</summary>
    public const int Shallows = 4;
}
