namespace Vantrel.Engine;

/// <summary>
/// Plays recorded clips on its object and the nodes below, one at a time: swinging flaps, falling houses.
/// </summary>
public sealed class AnimationPlayer : SceneComponent
{
    public AnimationClip[] Clips = [];

    /// <summary>Whether the first clip starts as soon as the object takes part in the game.</summary>
    public bool PlaysAtStart;

    private readonly Dictionary<string, ClipState> _states = [];
    private readonly List<ClipEvent> _events = [];

    /// <summary>Raised after the pose was set, for each event of the clip whose moment has passed.</summary>
    public event Action<ClipEvent>? EventPassed;

    /// <summary>The clip that plays or was played last.</summary>
    public ClipState? Current { get; private set; }

    public bool IsPlaying { get; private set; }

    /// <summary>The state of the clip with this name, or null if the player has none.</summary>
    public ClipState? this[string clip]
    {
        get
        {
            if (_states.TryGetValue(clip, out ClipState? known))
                return known;
            return Array.Find(Clips, candidate => candidate.Name == clip) is { } found ? _states[clip] = new ClipState(found) : null;
        }
    }

    /// <summary>
    /// Plays a clip from its present time, or afresh if it has ended. Returns false if there is no such clip; the present one then goes
    /// on.
    /// </summary>
    public bool Play(string clip)
    {
        if (this[clip] is not { } state)
            return false;

        if (state.IsAtEnd)
            state.Time = state.Speed < 0 ? state.Clip.Length : 0;
        Current = state;
        IsPlaying = true;
        return true;
    }

    /// <summary>Ends the clip and winds it back. The model stays in its pose.</summary>
    public void Stop()
    {
        IsPlaying = false;
        if (Current is not null)
            Current.Time = 0;
    }

    /// <summary>Applies the pose of the present time at once, also while nothing plays.</summary>
    public void Sample()
    {
        if (Current is not { } state)
            return;

        state.Binding ??= new ClipBinding(state.Clip, Object);
        state.Binding.Apply(state.Time);
    }

    internal void Advance(float dt)
    {
        if (!IsPlaying)
            return;

        _events.Clear();
        IsPlaying = Current!.Advance(dt, _events);
        Sample();
        foreach (ClipEvent passed in _events)
            EventPassed?.Invoke(passed);
    }

    protected override void OnCreated()
    {
        if (PlaysAtStart && Clips.Length > 0)
            Play(Clips[0].Name);
    }

    protected override void OnEnabled() => Object.Host.Service<AnimationService>().Add(this);
    protected override void OnDisabled() => Object.Host.Service<AnimationService>().Remove(this);
}
