using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>Time span and weight of a clip in one frame.</summary>
/// <param name="From">Normalised time before the frame; it counts on beyond 1.</param>
/// <param name="To">Normalised time after the frame.</param>
internal readonly record struct WeightedClip(BoundClip Clip, float From, float To, float Weight);

/// <summary>Plays one layer of one animator: its present state, and those that still fade out behind it.</summary>
internal sealed class LayerPlayback
{
    private const float Negligible = 1e-4f, MaxPaceFactor = 1.5f;

    private readonly AnimatorValues _values;
    private readonly State[] _states;
    private readonly Transition[] _fromAnyState;

    /// <summary>States that still have a weight; the last one is the present state.</summary>
    private readonly List<ActiveState> _activeStates = [];

    public LayerPlayback(AnimatorLayer layer, AnimatorValues values, float hipHeight)
    {
        _values = values;
        Layer = layer;
        Weight = layer.Weight;
        _fromAnyState = TransitionsOf(layer.FromAnyState);
        _states = [.. layer.States.Select(state => new State(state, TransitionsOf(state.Transitions), state.KeepsPace ? state.Speed / hipHeight : state.Speed))];
        if (_states.Length > 0)
            Enter(_states[0].Source.Name, 0, 0);
    }

    public AnimatorLayer Layer { get; }
    public float Weight { get; set; }

    /// <summary>For each node of the rig whether this layer moves it; null for all.</summary>
    public bool[]? Mask { get; set; }

    /// <summary>The clips that play after the last <see cref="Advance"/>.</summary>
    public List<WeightedClip> ClipWeights { get; } = [];

    public AnimatorStateInfo Info => _activeStates is [.., var now]
        ? new AnimatorStateInfo(now.State.Source.Name, now.Time, _activeStates.Count > 1, now.State.Clips is [var first, ..] ? first.Clip : null)
        : new AnimatorStateInfo("", 0, false);

    /// <summary>
    /// Binds the clips of all states. Must be called before the first <see cref="Advance"/>, and whenever other clips shall play.
    /// </summary>
    public void Bind(Converter<BlendPoint, BoundClip> bind)
    {
        foreach (State state in _states)
            state.Clips = Array.ConvertAll(state.Points, bind);
    }

    /// <summary>Enters a state. False if there is no state of this name.</summary>
    public bool Enter(string name, float seconds, float time)
    {
        foreach (State state in _states)
        {
            if (state.Source.Name != name)
                continue;
            if (seconds <= 0)
                _activeStates.Clear();
            _activeStates.Add(new ActiveState { State = state, Time = time, FadeProgress = _activeStates.Count == 0 ? 1 : 0, Seconds = seconds });
            return true;
        }

        return false;
    }

    public void Advance(float dt)
    {
        ClipWeights.Clear();
        if (_activeStates.Count == 0)
            return;

        if (!TryLeave(_fromAnyState, mayReturn: false))
            TryLeave(_activeStates[^1].State.Transitions, mayReturn: true);

        // Each state takes its share of what the later ones have left, so a fade that is interrupted does not jump.
        Span<ActiveState> states = CollectionsMarshal.AsSpan(_activeStates);
        float left = 1;
        int oldest = states.Length;
        while (oldest > 0 && left > 0)
        {
            ref ActiveState active = ref states[--oldest];
            if (active.FadeProgress < 1)
                active.FadeProgress = MathF.Min(1, active.FadeProgress + dt / active.Seconds);
            float fraction = oldest == 0 ? 1 : Smoothing.SmoothStep(active.FadeProgress);
            Play(ref active, dt, left * fraction);
            left *= 1 - fraction;
        }

        _activeStates.RemoveRange(0, oldest);
    }

    private static Transition[] TransitionsOf(List<AnimatorTransition> transitions) =>
        [.. transitions.Select(static transition => new Transition(transition, [.. transition.Conditions.Select(static condition => AnimatorProperty.Id(condition.Parameter))]))];

    /// <summary>
    /// Factor that corrects the speed of blended gaits: a mixture of two directions is too slow, and so is the fastest clip for a higher
    /// velocity.
    /// </summary>
    private static float ComputePaceFactor(State state, Vector2 velocity)
    {
        Vector2 mixed = Vector2.Zero;
        for (int i = 0; i < state.Places.Length; i++)
            mixed += state.Places[i] * state.Weights[i];
        return mixed == Vector2.Zero ? 1 : Math.Clamp(velocity.Length() / mixed.Length(), 1 / MaxPaceFactor, MaxPaceFactor);
    }

    private bool TryLeave(Transition[] transitions, bool mayReturn)
    {
        ActiveState now = _activeStates[^1];
        foreach (Transition transition in transitions)
        {
            if (MathF.Abs(now.Time) < transition.Source.ExitTime || !mayReturn && transition.Source.To == now.State.Source.Name || !IsOpen(transition))
                continue;
            foreach (AnimatorProperty parameter in transition.Parameters)
                _values.ConsumeTrigger(parameter);
            return Enter(transition.Source.To, transition.Source.Duration, 0);
        }

        return false;
    }

    private bool IsOpen(Transition transition)
    {
        for (int i = 0; i < transition.Parameters.Length; i++)
        {
            if (!transition.Source.Conditions[i].HoldsFor(_values[transition.Parameters[i]]))
                return false;
        }

        return true;
    }

    private void Play(ref ActiveState active, float dt, float weight)
    {
        State state = active.State;
        var at = new Vector2(_values[state.X], _values[state.Y]);
        BlendSpace.ComputeWeights(state.Places, at, state.Weights);

        // Blended clips keep step: a walk and a run put the same foot down together.
        float length = 0;
        for (int i = 0; i < state.Clips.Length; i++)
            length += state.Weights[i] * state.Clips[i].Clip.Length;
        float speed = state.Pace * (state.Source.SpeedParameter.Length > 0 ? _values[state.Speed] : 1);
        if (state.Source.KeepsPace)
            speed *= ComputePaceFactor(state, at);
        float from = active.Time;
        active.Time += dt * speed / (length > 0 ? length : 1);

        for (int i = 0; i < state.Clips.Length; i++)
        {
            if (weight * state.Weights[i] > Negligible)
                ClipWeights.Add(new WeightedClip(state.Clips[i], from, active.Time, weight * state.Weights[i]));
        }
    }

    private sealed record Transition(AnimatorTransition Source, AnimatorProperty[] Parameters);

    private sealed class State
    {
        public State(AnimatorState source, Transition[] transitions, float pace)
        {
            (Source, Transitions, Pace) = (source, transitions, pace);
            Points = [.. (source.Blend.Count > 0 ? source.Blend : [new BlendPoint { Clip = source.Clip }]).Where(static point => point.Clip is not null)];
            Places = [.. Points.Select(static point => point.At)];
            Weights = new float[Points.Length];
            (X, Y, Speed) = (AnimatorProperty.Id(source.BlendX), AnimatorProperty.Id(source.BlendY), AnimatorProperty.Id(source.SpeedParameter));
        }

        public AnimatorState Source { get; }
        public Transition[] Transitions { get; }
        public float Pace { get; }
        public BlendPoint[] Points { get; }
        public BoundClip[] Clips { get; set; } = [];
        public Vector2[] Places { get; }
        public float[] Weights { get; }
        public AnimatorProperty X { get; }
        public AnimatorProperty Y { get; }
        public AnimatorProperty Speed { get; }
    }

    private struct ActiveState
    {
        public State State;

        /// <summary>Normalised time.</summary>
        public float Time;

        /// <summary>Progress of the fade-in from 0 to 1, and its length in seconds.</summary>
        public float FadeProgress, Seconds;
    }
}
