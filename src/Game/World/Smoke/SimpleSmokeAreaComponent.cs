namespace Vantrel.Core;

/// <summary>A smoke cloud. Its trigger finds the units inside, and the cloud tells each of them the density at its position.</summary>
public sealed class SimpleSmokeAreaComponent : SceneComponent, ISmokeAreaComponent, IRecyable, ITriggerHooks
{
    /// <summary>Density of the smoke by distance, which is 0 in the middle and 1 at the edge.</summary>
    public AnimationCurve smokeIntensityCurve = AnimationCurve.Line(0, 1, 1, 0);
    public float defaultRadius = SmokeProfile.UnscaledRadius;
    public ParticleSystem[] particleSystems = [];

    /// <summary>A unit is listed once for each of its colliders, so that it is hidden until the last one has left.</summary>
    private readonly List<(Collider Collider, ISmokeHiddenAgent Agent)> _smokeHiddenAgents = [];
    private float _scale = 1;

    public Transform SmokeTransform => Transform;

    /// <summary>Radius of the cloud.</summary>
    public float GetScaledSize() => _scale * defaultRadius;

    public void SetSmoke(float time, float duration, float scale)
    {
        _scale = scale;
        Transform.LocalScale = new Vector3(scale);

        // A few large puffs decide which vehicles are hidden: all players must see the same ones, also in a replay.
        int seed = BitConverter.SingleToInt32Bits(Transform.Position.X) ^ BitConverter.SingleToInt32Bits(Transform.Position.Z);
        foreach (ParticleSystem system in particleSystems)
        {
            system.Seed(seed++);
            system.Lifetime = duration;
            system.Simulate(time);

            // The cloud may begin with an age. Systems whose burst would be over by then must not burst now.
            if (system.Loops || time < system.Duration)
                system.Play();
        }
    }

    public void OnTriggerEnter(Collider other)
    {
        if (other.Object.GetAbove<ISmokeHiddenAgent>() is not { } agent)
            return;

        _smokeHiddenAgents.Add((other, agent));
        Measure(agent);
    }

    public void OnTriggerExit(Collider other)
    {
        for (int i = _smokeHiddenAgents.Count - 1; i >= 0; i--)
        {
            if (_smokeHiddenAgents[i].Collider == other)
                Release(i);
        }
    }

    public void OnRecycled()
    {
        foreach ((_, ISmokeHiddenAgent agent) in _smokeHiddenAgents)
            agent.SmokeIntensities.Remove(this);
        _smokeHiddenAgents.Clear();
    }

    protected override void OnEnabled() => QuarterTickManager.Instance.OnTickEvent.AddListener(OnTick);

    protected override void OnDisabled()
    {
        // When the game quits, the manager may be removed before this component.
        if (QuarterTickManager.IsValid)
            QuarterTickManager.Instance.OnTickEvent.RemoveListener(OnTick);
    }

    private void OnTick(float interval)
    {
        for (int i = _smokeHiddenAgents.Count - 1; i >= 0; i--)
        {
            // A removed object triggers no exit event.
            if (_smokeHiddenAgents[i].Collider.IsGone)
                Release(i);
            else
                Measure(_smokeHiddenAgents[i].Agent);
        }
    }

    private void Measure(ISmokeHiddenAgent agent)
    {
        if (agent.IsAlive)
            agent.SmokeIntensities[this] = smokeIntensityCurve.Evaluate(Vector3.Distance(agent.GetPlayerPosition(), Transform.Position) / GetScaledSize());
    }

    private void Release(int index)
    {
        ISmokeHiddenAgent agent = _smokeHiddenAgents[index].Agent;
        _smokeHiddenAgents.RemoveAt(index);
        if (!_smokeHiddenAgents.Exists(inside => inside.Agent == agent))
            agent.SmokeIntensities.Remove(this);
    }
}
