namespace Vantrel.Core;

/// <summary>Something that a bot may do. Its <see cref="AbstractBotTaskHandler"/> decides how urgent it is, and carries it out.</summary>
[LuaApi]
public abstract class AbstractBotTask : IRecyable
{
    public BotTaskContainer? Owner { get; set; }

    public virtual void OnRecycled() => Owner = null;
}

/// <summary>A bot's task to patrol the map.</summary>
public sealed class PatrolBotTask : AbstractBotTask;

/// <summary>A bot's task to fight an enemy.</summary>
public sealed class AttackBotTask : AbstractBotTask;

/// <summary>A bot's task to capture a zone.</summary>
[LuaApi]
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

/// <summary>A bot's task to stay where it is.</summary>
public sealed class NonMoveTask : AbstractBotTask;

/// <summary>A bot's task to hunt one target down, wherever that goes.</summary>
public sealed class RoguelikeChaseTask : AbstractBotTask
{
    /// <summary>The target; without one the task does nothing.</summary>
    public Transform? TargetTransform { get; set; }

    public float Weight { get; set; } = 1;

    public override void OnRecycled()
    {
        base.OnRecycled();
        TargetTransform = null;
        Weight = 1;
    }
}

/// <summary>A commander's order. The type is written after the destination and the target, so that its listeners find these in place.</summary>
public sealed class CommanderTask : AbstractBotTask
{
    public PropValue<ECommanderTaskType> CommanderTaskType { get; } = new();
    public PropValue<Vector3> Destination { get; } = new();
    public PropValue<Transform?> FollowTransform { get; } = new();
    public PropValue<BaseInitSystem?> AttackTarget { get; } = new();
    /// <summary>The bot's slot in a squad, in the leader's frame.</summary>
    public PropValue<Vector3> FormationOffset { get; } = new();
    public PropValue<bool> HasFormationSlot { get; } = new();

    public override void OnRecycled()
    {
        base.OnRecycled();
        CommanderTaskType.Reset();
        Destination.Reset();
        FollowTransform.Reset();
        AttackTarget.Reset();
        FormationOffset.Reset();
        HasFormationSlot.Reset();
    }
}
