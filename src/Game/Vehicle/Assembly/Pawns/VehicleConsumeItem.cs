namespace Vantrel.Core;

/// <summary>Raised with the stock that changed.</summary>
[LuaApi]
public sealed class ConsumeEmitEvent : StableEvent<VehicleConsumeItem>;

/// <summary>A stock of charges with a cooldown between uses: smoke, extinguishers, interceptors.</summary>
public sealed class VehicleConsumeItem
{
    private ConsumeEmitEvent? _onConsumeEmit;
    private ConsumeEmitEvent? _onReplenishEmit;
    private int _count;
    private int _maxCount;
    private float _interval;
    private float _lastUsedTime;

    /// <summary>Raised after each use on this client, and also after a refill, just before <see cref="OnReplenishEmit"/>.</summary>
    public ConsumeEmitEvent OnConsumeEmit => _onConsumeEmit ??= new ConsumeEmitEvent();
    public ConsumeEmitEvent OnReplenishEmit => _onReplenishEmit ??= new ConsumeEmitEvent();

    /// <param name="count">Charges when full.</param>
    /// <param name="interval">Seconds between two uses.</param>
    public void Initialize(int count, float interval)
    {
        _count = _maxCount = count;
        _interval = interval;
        _lastUsedTime = -interval;
    }

    /// <summary>Applies a state sent by another client.</summary>
    public void RefreshProperty(int count, float time)
    {
        _count = count;
        _lastUsedTime = time;
    }

    /// <summary>Uses a charge, if there is one and the cooldown is over.</summary>
    public bool TryUse()
    {
        if (GameModeManager.GetGameTime() - _lastUsedTime <= _interval || _count < 1)
            return false;

        _count--;
        _lastUsedTime = GameModeManager.GetGameTime();
        OnConsumeEmit.Invoke(this);
        return true;
    }

    /// <summary>Refills the stock. A cooldown in progress continues.</summary>
    public void Replenish()
    {
        if (_count >= _maxCount)
            return;

        _count = _maxCount;
        _onConsumeEmit?.Invoke(this);
        _onReplenishEmit?.Invoke(this);
    }

    /// <summary>Progress of the cooldown, from 0 to 1. Always 0 for an empty stock.</summary>
    public float GetReloadPercentage()
    {
        if (_count < 1)
            return 0;
        return _interval > 0 ? Math.Clamp((GameModeManager.GetGameTime() - _lastUsedTime) / _interval, 0, 1) : 1;
    }

    public int GetCount() => _count;
    public float GetLastUsedTime() => _lastUsedTime;

    public void Reset()
    {
        _count = _maxCount = 0;
        _interval = _lastUsedTime = 0;
        _onConsumeEmit?.RemoveAllListeners();
        _onReplenishEmit?.RemoveAllListeners();
    }
}
