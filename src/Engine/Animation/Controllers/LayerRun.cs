using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>A clip's share in a frame.</summary>
/// <param name="From">Where it stood before the frame, in lengths of the clip; a loop counts on beyond 1.</param>
/// <param name="To">Where it stands now.</param>
internal readonly record struct ClipShare(BoundClip Clip, float From, float To, float Weight);

/// <summary>One layer of one animator at work: the state it is in, and those that still fade away behind it.</summary>
internal sealed class LayerRun
{
    private const float Negligible = 1e-4f, MostHurry = 1.5f;

    private readonly AnimatorValues _values;
    private readonly State[] _states;
    private readonly Way[] _fromAnyState;

    /// <summary>The last one is the present state.</summary>
    private readonly List<Visit> _visits = [];

    public LayerRun(AnimatorLayer layer, AnimatorValues values, float hipHeight)
    {
        _values = values;
        Layer = layer;
        Weight = layer.Weight;
        _fromAnyState = WaysOf(layer.FromAnyState);
        _states = [.. layer.States.Select(state => new State(state, WaysOf(state.Transitions), state.KeepsPace ? state.Speed / hipHeight : state.Speed))];
        if (_states.Length > 0)
            Enter(_states[0].Source.Name, 0, 0);
    }

    public AnimatorLayer Layer { get; }
    public float Weight { get; set; }

    /// <summary>For each node of the rig whether this layer moves it; null for all.</summary>
    public bool[]? Mask { get; set; }

    /// <summary>What plays after the last <see cref="Advance"/>.</summary>
    public List<ClipShare> Shares { get; } = [];

    public AnimatorStateInfo Info => _visits is [.., var now]
        ? new AnimatorStateInfo(now.State.Source.Name, now.Time, _visits.Count > 1, now.State.Clips is [var first, ..] ? first.Clip : null)
        : new AnimatorStateInfo("", 0, false);

    /// <summary>Before the first <see cref="Advance"/>, and whenever other clips shall play.</summary>
    public void Bind(Converter<BlendPoint, BoundClip> bind)
    {
        foreach (State state in _states)
            state.Clips = Array.ConvertAll(state.Points, bind);
    }

    /// <summary>False if there is no such state.</summary>
    public bool Enter(string name, float seconds, float time)
    {
        foreach (State state in _states)
        {
            if (state.Source.Name != name)
                continue;
            if (seconds <= 0)
                _visits.Clear();
            _visits.Add(new Visit { State = state, Time = time, Arrived = _visits.Count == 0 ? 1 : 0, Seconds = seconds });
            return true;
        }

        return false;
    }

    public void Advance(float dt)
    {
        Shares.Clear();
        if (_visits.Count == 0)
            return;

        if (!TryLeave(_fromAnyState, mayReturn: false))
            TryLeave(_visits[^1].State.Ways, mayReturn: true);

        // Each visit takes its share of what the later ones have left; so a fade that is interrupted does not jump.
        Span<Visit> visits = CollectionsMarshal.AsSpan(_visits);
        float left = 1;
        int oldest = visits.Length;
        while (oldest > 0 && left > 0)
        {
            ref Visit visit = ref visits[--oldest];
            if (visit.Arrived < 1)
                visit.Arrived = MathF.Min(1, visit.Arrived + dt / visit.Seconds);
            float share = oldest == 0 ? 1 : Smoothing.Step(visit.Arrived);
            Play(ref visit, dt, left * share);
            left *= 1 - share;
        }

        _visits.RemoveRange(0, oldest);
    }

    private static Way[] WaysOf(List<AnimatorTransition> transitions) =>
        [.. transitions.Select(static way => new Way(way, [.. way.Conditions.Select(static condition => AnimatorProperty.Id(condition.Parameter))]))];

    /// <summary>A mixture of gaits falls short of the velocity between their directions, and beyond the fastest.</summary>
    private static float Hurry(State state, Vector2 velocity)
    {
        Vector2 mixed = Vector2.Zero;
        for (int i = 0; i < state.Places.Length; i++)
            mixed += state.Places[i] * state.Weights[i];
        return mixed == Vector2.Zero ? 1 : Math.Clamp(velocity.Length() / mixed.Length(), 1 / MostHurry, MostHurry);
    }

    private bool TryLeave(Way[] ways, bool mayReturn)
    {
        Visit now = _visits[^1];
        foreach (Way way in ways)
        {
            if (MathF.Abs(now.Time) < way.Source.ExitTime || !mayReturn && way.Source.To == now.State.Source.Name || !IsOpen(way))
                continue;
            foreach (AnimatorProperty parameter in way.Parameters)
                _values.Use(parameter);
            return Enter(way.Source.To, way.Source.Duration, 0);
        }

        return false;
    }

    private bool IsOpen(Way way)
    {
        for (int i = 0; i < way.Parameters.Length; i++)
        {
            if (!way.Source.Conditions[i].HoldsFor(_values[way.Parameters[i]]))
                return false;
        }

        return true;
    }

    private void Play(ref Visit visit, float dt, float weight)
    {
        State state = visit.State;
        var at = new Vector2(_values[state.X], _values[state.Y]);
        BlendSpace.Weigh(state.Places, at, state.Weights);

        // Mixed clips keep step: a walk and a run put the same foot down together.
        float length = 0;
        for (int i = 0; i < state.Clips.Length; i++)
            length += state.Weights[i] * state.Clips[i].Clip.Length;
        float speed = state.Pace * (state.Source.SpeedParameter.Length > 0 ? _values[state.Speed] : 1);
        if (state.Source.KeepsPace)
            speed *= Hurry(state, at);
        float from = visit.Time;
        visit.Time += dt * speed / (length > 0 ? length : 1);

        for (int i = 0; i < state.Clips.Length; i++)
        {
            if (weight * state.Weights[i] > Negligible)
                Shares.Add(new ClipShare(state.Clips[i], from, visit.Time, weight * state.Weights[i]));
        }
    }

    private sealed record Way(AnimatorTransition Source, AnimatorProperty[] Parameters);

    private sealed class State
    {
        public State(AnimatorState source, Way[] ways, float pace)
        {
            (Source, Ways, Pace) = (source, ways, pace);
            Points = [.. (source.Blend.Count > 0 ? source.Blend : [new BlendPoint { Clip = source.Clip }]).Where(static point => point.Clip is not null)];
            Places = [.. Points.Select(static point => point.At)];
            Weights = new float[Points.Length];
            (X, Y, Speed) = (AnimatorProperty.Id(source.BlendX), AnimatorProperty.Id(source.BlendY), AnimatorProperty.Id(source.SpeedParameter));
        }

        public AnimatorState Source { get; }
        public Way[] Ways { get; }
        public float Pace { get; }
        public BlendPoint[] Points { get; }
        public BoundClip[] Clips { get; set; } = [];
        public Vector2[] Places { get; }
        public float[] Weights { get; }
        public AnimatorProperty X { get; }
        public AnimatorProperty Y { get; }
        public AnimatorProperty Speed { get; }
    }

    private struct Visit
    {
        public State State;

        /// <summary>In lengths of the state.</summary>
        public float Time;

        /// <summary>How far it has faded in, 0 to 1, and how long that takes.</summary>
        public float Arrived, Seconds;
    }
}
