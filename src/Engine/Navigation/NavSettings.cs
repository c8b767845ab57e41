namespace Vantrel.Engine;

/// <summary>Size of the agent and resolution of a bake. The defaults fit a tank.</summary>
public sealed class NavSettings
{
    /// <summary>Approximate distance of the agent's centre from walls and ledges, in metres.</summary>
    public float AgentRadius = 4;

    /// <summary>Free height that the agent needs, in metres.</summary>
    public float AgentHeight = 2;

    /// <summary>The steepest ground that the agent climbs, in degrees.</summary>
    public float AgentSlope = 12;

    /// <summary>The highest step that the agent takes, in metres.</summary>
    public float AgentClimb = 0.2f;

    /// <summary>Minimum side of the grid's cells, in metres.</summary>
    public float VoxelSize = 2;

    /// <summary>Cells along the side of a tile. No region of the mesh reaches from one tile into another.</summary>
    public int TileSize = 512;

    /// <summary>The layers of ground and obstacles, as a mask.</summary>
    public int Layers = ~0;

    public float SeaLevel = float.NegativeInfinity;

    /// <summary>Water up to this depth, in metres, counts as ground.</summary>
    public float WadingDepth = 1;

    /// <summary>Water that is too deep to wade, but less deep than this, in metres, is <see cref="NavArea.Shallows"/>.</summary>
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

    /// <summary>Water that is too deep for vehicles that drive, and too shallow for ships: only for agents that can do both.</summary>
    public const int Shallows = 4;
}
