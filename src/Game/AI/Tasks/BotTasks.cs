namespace Vantrel.Core;

/// <summary>Something that a bot may do. How it is done, and how urgent it is, its <see cref="AbstractBotTaskHandler"/> knows.</summary>
public abstract class AbstractBotTask : IRecyable
{
    public BotTaskContainer? Owner { get; set; }

    public virtual void OnRecycled() => Owner = null;
}

/// <summary>Looks around the map.</summary>
public sealed class PatrolBotTask : AbstractBotTask;

/// <summary>Fights whomever the turret has found.</summary>
public sealed class AttackBotTask : AbstractBotTask;

/// <summary>Takes a zone and holds it.</summary>
public sealed class CaptureZoneTask : AbstractBotTask
{
    /// <summary>The zone's id; 0 for none.</summary>
    public int ZoneId { get; set; }

    /// <summary>How urgent it is, from 0 to 1.</summary>
    public float Weight { get; set; }

    public override void OnRecycled()
    {
        base.OnRecycled();
        ZoneId = 0;
        Weight = 0;
    }
}
