namespace Vantrel.Core.GameMode.Campaign;

/// <summary>Editable content of a scene object. As a struct, each copy is independent.</summary>
public record struct CampaignSceneObjectData()
{
    /// <summary>
    /// Largest squared difference, in square metres or square degrees, that counts
    /// as no change. Dragging an object away and back again leaves rounding errors.
    /// </summary>
    private const float Tolerance = 1e-10f;

    public string displayName = "";

    /// <summary>A disabled object stays in the document, but is not part of the battle.</summary>
    public bool enabled;

    /// <summary>The team for which a spawn zone is meant. None means both.</summary>
    public TeamManager.Team ownerTeam;
    public SerializeVector3 position;

    /// <summary>In degrees.</summary>
    public SerializeVector3 eulerAngles;

    /// <summary>The full size of a trigger area.</summary>
    public SerializeVector3 scale;
    public CampaignAreaShape areaShape;

    /// <summary>Radius of an objective point, in metres.</summary>
    public float radius;

    public readonly bool Equals(CampaignSceneObjectData other) =>
        displayName == other.displayName && enabled == other.enabled && ownerTeam == other.ownerTeam &&
        IsSame(position, other.position) && IsSame(eulerAngles, other.eulerAngles) && IsSame(scale, other.scale) &&
        areaShape == other.areaShape && radius.Equals(other.radius);

    public override readonly int GetHashCode() => HashCode.Combine(displayName, enabled, ownerTeam, areaShape, radius);

    private static bool IsSame(SerializeVector3 a, SerializeVector3 b) => Vector3.DistanceSquared(a.ToVector3(), b.ToVector3()) < Tolerance;
}

public record struct CampaignForceGroupData()
{
    public string displayName = "";
    public TeamManager.Team ownerTeam;

    /// <summary>ID of the zone in which the group arrives.</summary>
    public string spawnObjectId = "";
}

public record struct CampaignStageData()
{
    public string displayName = "";

    /// <summary>A disabled stage is skipped.</summary>
    public bool enabled;
    public CampaignObjectiveData objective = new();
    public CampaignStageCompletionType completionType;
}

public record struct CampaignObjectiveData()
{
    public string objectiveId = "";
    public CampaignObjectiveType objectiveType;

    /// <summary>ID of the trigger area, objective point or reinforcement group that the objective refers to.</summary>
    public string targetId = "";

    /// <summary>The team that has to reach the area or capture the point.</summary>
    public TeamManager.Team ownerTeam;
}

public record struct CampaignActionData()
{
    public CampaignStageActionType actionType;

    /// <summary>ID of the group that the action spawns.</summary>
    public string targetId = "";

    /// <summary>The message that the player reads.</summary>
    public string message = "";
}
