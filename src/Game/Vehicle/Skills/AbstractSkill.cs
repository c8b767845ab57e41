namespace Vantrel.Core;

public interface IPassiveSkill;

/// <summary>A skill that is updated four times a second.</summary>
public interface IQuarterTickSkill
{
    void OnQuarterTick(float deltaTime);
}

/// <summary>An active instance of a skill on one unit. Its <see cref="CrewSkillBuff"/> starts and stops it.</summary>
public abstract class AbstractSkill : IDisposable
{
    public abstract void StartSkill(IBuffReceiver receiver, AbstractSkillConfig config);

    public abstract void StopSkill(IBuffReceiver receiver, bool isInterrupt);

    public virtual void Dispose() => GC.SuppressFinalize(this);
}

/// <inheritdoc/>
public abstract class AbstractSkill<T> : AbstractSkill where T : AbstractSkillConfig
{
    public T Config { get; private set; } = null!;

    public sealed override void StartSkill(IBuffReceiver receiver, AbstractSkillConfig config) => StartSkillInternal(receiver, Config = (T)config);

    public sealed override void StopSkill(IBuffReceiver receiver, bool isInterrupt) => StopSkillInternal(receiver, isInterrupt);

    /// <summary>Overrides must call the base method first.</summary>
    protected virtual void StartSkillInternal(IBuffReceiver receiver, T config) { }

    /// <inheritdoc cref="StartSkillInternal"/>
    protected virtual void StopSkillInternal(IBuffReceiver receiver, bool isInterrupt) { }
}

public abstract class AbstractPassiveSkill<T> : AbstractSkill<T>, IPassiveSkill where T : AbstractPassiveSkillConfig;
