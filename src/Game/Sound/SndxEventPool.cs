namespace Vantrel.Core;

/// <summary>Pool of finished sound instances for reuse, above all for guns.</summary>
public sealed class SndxEventPool : IManager<SndxEventPool>
{
    private const int MaxIdlePerEvent = 8, MaxIdleTotal = 64;

    private readonly Dictionary<string, Queue<SoundInstance>> _pool = [];
    private int _idleCount;

    /// <summary>Returns an idle sound or a new one; an invalid one if the event's bank is not loaded.</summary>
    public SoundInstance Rent(SoundEventRef eventRef)
    {
        if (_pool.TryGetValue(eventRef.guid, out Queue<SoundInstance>? idle))
        {
            for (int i = idle.Count; i > 0; i--)
            {
                SoundInstance instance = idle.Dequeue();
                _idleCount--;
                if (!instance.IsValid)
                    continue;
                if (!instance.IsPlaying)
                    return instance;

                // The sound is still fading out, so it moves to the end of the queue.
                idle.Enqueue(instance);
                _idleCount++;
            }
        }

        return SceneHost.Current.Service<AudioService>().Create(eventRef.guid);
    }

    /// <summary>Stops a sound and returns it to the pool, or releases it if the pool is full.</summary>
    /// <param name="eventRef">The event that it was rented for.</param>
    /// <param name="instance">The sound.</param>
    /// <param name="isImmediate">False to fade it out, if the pool has room for it.</param>
    public void Return(SoundEventRef eventRef, SoundInstance instance, bool isImmediate)
    {
        if (!instance.IsValid)
            return;

        if (!_pool.TryGetValue(eventRef.guid, out Queue<SoundInstance>? idle))
            _pool.Add(eventRef.guid, idle = new Queue<SoundInstance>());
        instance.Follow(null);
        if (idle.Count >= MaxIdlePerEvent || _idleCount >= MaxIdleTotal)
        {
            instance.Stop(atOnce: true);
            instance.Release();
            return;
        }

        instance.SetParameter(SndxParameterConst.ON_SHOT, 0);
        instance.Stop(isImmediate);
        idle.Enqueue(instance);
        _idleCount++;
    }

    /// <summary>Releases all pooled sounds.</summary>
    public void Clear()
    {
        foreach (SoundInstance instance in _pool.Values.SelectMany(static idle => idle))
        {
            instance.Stop(atOnce: true);
            instance.Release();
        }

        _pool.Clear();
        _idleCount = 0;
    }

    protected override void OnRemoved()
    {
        Clear();
        base.OnRemoved();
    }
}
