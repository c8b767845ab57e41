namespace Vantrel.Core;

public struct BuffContainerConfig
{
    public IBuffReceiver BuffReceiver;
}

/// <summary>The buffs of a unit: starts and ends their effects, counts down their time, and raises events when they change.</summary>
public sealed class BuffContainer : GameComponent<BuffContainerConfig>, IQuarterTickable
{
    private readonly List<IBuffCaster> _buffs = [];
    private readonly HashSet<IBuffCaster> _buffSet = new(ReferenceEqualityComparer.Instance);
    private readonly List<IBuffCaster> _buffsToRemove = [];
    private IBuffReceiver? _buffReceiver;
    private BuffEvent? _onBuffChanged;
    private BuffEvent? _onBuffAdded;
    private BuffEvent? _onBuffRemoved;

    public BuffEvent OnBuffChanged => _onBuffChanged ??= new BuffEvent();
    public BuffEvent OnBuffAdded => _onBuffAdded ??= new BuffEvent();
    public BuffEvent OnBuffRemoved => _onBuffRemoved ??= new BuffEvent();

    public override void OnActivate()
    {
        base.OnActivate();
        _buffReceiver = Config.BuffReceiver;
    }

    public void AddBuff(IBuffCaster? buff)
    {
        if (buff is null)
            return;

        if (!_buffSet.Add(buff))
        {
            GameLog.Error(LogModule.Battle, $"Can not add same buff twice: {buff.GetBuffDisplayName()} {buff.GetHashCode()}");
            return;
        }

        _buffs.Add(buff);
        try
        {
            buff.ApplyBuff(_buffReceiver!);
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.Battle, "Failed to run add buff logic due to", e);
        }

        _onBuffAdded?.Invoke(buff);
        _onBuffChanged?.Invoke(buff);
    }

    /// <param name="buff">A buff of this unit.</param>
    /// <param name="interrupted">True if the buff is cut short, and must not deliver its result.</param>
    public void RemoveBuff(IBuffCaster? buff, bool interrupted)
    {
        if (buff is null)
            return;

        if (!_buffSet.Remove(buff))
        {
            GameLog.Error(LogModule.Battle, $"Can not remove a non contained buff: {buff.GetBuffDisplayName()} {buff.GetHashCode()}");
            return;
        }

        _buffs.Remove(buff);
        try
        {
            buff.RemoveBuff(_buffReceiver!, interrupted);
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.Battle, "Failed to run remove buff logic due to", e);
        }

        _onBuffRemoved?.Invoke(buff);
        _onBuffChanged?.Invoke(buff);
        if (buff is IRecycleBuffCaster recyclable)
            RecycleClassManager.Return(recyclable);
    }

    public bool Contains(IBuffCaster buff) => _buffSet.Contains(buff);

    /// <summary>Removes a buff that the caller keeps in a field, if it is still active, and clears the field.</summary>
    public void Drop<T>(ref T? buff, bool interrupted) where T : class, IBuffCaster
    {
        T? held = buff;
        buff = null;
        if (held is not null && _buffSet.Contains(held))
            RemoveBuff(held, interrupted);
    }

    public void RemoveAllBuffs()
    {
        foreach (IBuffCaster buff in _buffs.ToArray())
        {
            // Removing one buff may have removed another.
            if (_buffSet.Contains(buff))
                RemoveBuff(buff, interrupted: true);
        }
    }

    public void QuarterTick(float interval)
    {
        bool isWreck = _buffReceiver is { IsDestroyed: true };
        for (int i = _buffs.Count - 1; i >= 0; i--)
        {
            if (i >= _buffs.Count)
                continue;

            IBuffCaster buff = _buffs[i];
            if (!isWreck && buff is IQuarterTickBuff ticking)
                ticking.OnQuarterTick(interval);
            if (buff is not IDurationBuffCaster lasting || !_buffSet.Contains(buff))
                continue;

            if (isWreck && !lasting.OutlivesUnit)
            {
                RemoveBuff(buff, interrupted: true);
                continue;
            }

            lasting.OnQuarterTick(interval, out bool isDisposed);
            if (isDisposed)
                continue;

            lasting.Duration -= interval;
            if (lasting.Duration <= 0)
                _buffsToRemove.Add(buff);
        }

        foreach (IBuffCaster buff in _buffsToRemove)
        {
            if (_buffSet.Contains(buff))
                RemoveBuff(buff, interrupted: false);
        }

        _buffsToRemove.Clear();
    }

    /// <summary>The active buffs, in the order of their addition. Callers must not change the list.</summary>
    public IReadOnlyList<IBuffCaster> GetAllBuffs() => _buffs;

    /// <summary>Whether there is a buff of exactly this class; derived ones do not count.</summary>
    public bool ContainsBuff<T>() where T : class, IBuffCaster
    {
        foreach (IBuffCaster buff in _buffs)
        {
            if (buff.GetType() == typeof(T))
                return true;
        }

        return false;
    }

    /// <summary>The oldest buff that is a <typeparamref name="T"/>, or null.</summary>
    public T? GetBuff<T>() where T : class
    {
        foreach (IBuffCaster buff in _buffs)
        {
            if (buff is T found)
                return found;
        }

        return null;
    }

    public int GetBuffCount<T>() where T : class
    {
        int count = 0;
        foreach (IBuffCaster buff in _buffs)
        {
            if (buff is T)
                count++;
        }

        return count;
    }

    public List<T> GetBuffs<T>() where T : class => [.. _buffs.OfType<T>()];

    /// <summary>Calls back with each buff that is a <typeparamref name="T"/>, the newest first. The callback may remove the buff.</summary>
    public void IterateBuffs<T>(Action<T> callback) where T : class
    {
        for (int i = _buffs.Count - 1; i >= 0; i--)
        {
            if (i < _buffs.Count && _buffs[i] is T found)
                callback(found);
        }
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        RemoveAllBuffs();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _buffReceiver = null;
        _buffs.Clear();
        _buffSet.Clear();
        _buffsToRemove.Clear();
        _onBuffChanged = null;
        _onBuffAdded = null;
        _onBuffRemoved = null;
    }
}
