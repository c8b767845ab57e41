/*
 * Simulates Count shells as parallel arrays, in which one index stands for the same shell
 * throughout. OnCreated sizes the arrays and fires each shell once. Each physics step casts a ray
 * along every shell's path, then moves the shells and fires those again that hit something or fell
 * too far. Frames only move the trails, using the places and speeds that the last step left.
 */
using System.Diagnostics;
using System.Numerics;
using Vantrel.Engine;

namespace Vantrel.Bench.Stress;

/// <summary>Keeps many shells in the air. Shells that have come down are fired again.</summary>
internal sealed class ShellStorm : SceneComponent
{
    private const float Spread = 380;
    private const int GroundAndBuildings = 1 << 10 | 1 << 16;
    private const int RaysPerJob = 64;

    private static readonly Vector3 Gravity = new(0, -9.8f, 0);

    private readonly Rand _random = new(3);
    private Vector3[] _places = [];
    private Vector3[] _speeds = [];
    private TrailRenderer[] _trails = [];
    private RayCommand[] _rays = [];
    private RayHit[] _hits = [];
    private float _sinceStep;

    /// <summary>
    /// Must be set before OnCreated, which sizes the arrays by it; raising it later would index
    /// past their ends.
    /// </summary>
    public int Count;
    public int Hits;

    /// <summary>Time to cast all rays of a step, in milliseconds.</summary>
    public List<double> RayTimes { get; } = new(1 << 12);

    protected override void OnCreated()
    {
        _places = new Vector3[Count];
        _speeds = new Vector3[Count];
        _trails = new TrailRenderer[Count];
        _rays = new RayCommand[Count];
        _hits = new RayHit[Count];
        var smoke = new Material(Shaders.Get("ribbon"));
        for (int i = 0; i < Count; i++)
        {
            _trails[i] = Scene.Create("Shell", Transform).Add<TrailRenderer>(trail =>
            {
                trail.Material = smoke;
                trail.Seconds = 0.5f;
                trail.MinDistance = 6;
                trail.Width = new EffectValue(0.25f);
                trail.Tint = new EffectColor((0, new Color(1, 0.8f, 0.4f)), (1, new Color(1, 0.3f, 0.1f, 0)));
            });
            // Fire moves and clears the trail, so the trail must exist by now. The lines below
            // build on the place and speed it sets.
            Fire(i);

            // The shells start at different ages: some are high up already.
            float age = _random.Range(0, 4f);
            // Flight without drag: rising at 30, a shell of age 2 is 60 - 19.6 = 40.4 higher and
            // still rises at 10.4.
            _places[i] += _speeds[i] * age + Gravity * (age * age / 2);
            _speeds[i] += Gravity * age;
        }
    }

    protected override void OnPhysicsStep(float step)
    {
        for (int i = 0; i < Count; i++)
        {
            float speed = _speeds[i].Length();
            // The ray is as long as the move below, so no stretch of the path is skipped. Speed is
            // never zero, as Fire gives 60 sideways and gravity leaves that alone.
            _rays[i] = new RayCommand { Origin = _places[i], Direction = _speeds[i] / speed, Distance = speed * step, Query = GroundAndBuildings };
        }

        long start = Stopwatch.GetTimestamp();
        Jobs.Complete(Physics.ScheduleRays(_rays, _hits, hitsPerRay: 1, RaysPerJob));
        RayTimes.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);

        for (int i = 0; i < Count; i++)
        {
            // The height limit catches shells that met no collider.
            bool isOver = _hits[i].ColliderId != 0 || _places[i].Y < -50;
            Hits += _hits[i].ColliderId != 0 ? 1 : 0;
            _places[i] += _speeds[i] * step;
            _speeds[i] += Gravity * step;
            if (isOver)
                Fire(i);
        }

        _sinceStep = 0;
    }

    protected override void OnFrame(float dt)
    {
        // Between two steps, shells are extrapolated in a straight line.
        for (int i = 0; i < Count; i++)
            _trails[i].Transform.LocalPosition = _places[i] + _speeds[i] * _sinceStep;
        _sinceStep += dt;
    }

    private void Fire(int shell)
    {
        var place = new Vector3(_random.Range(-Spread, Spread), 0, _random.Range(-Spread, Spread));
        if (Physics.Raycast(place with { Y = 300 }, -Vector3.UnitY, out RayHit ground, 400, GroundAndBuildings))
            place = ground.Point + Vector3.UnitY * 2;
        float direction = _random.Range(0, MathF.Tau);
        _places[shell] = place;
        _speeds[shell] = new Vector3(MathF.Cos(direction) * 60, _random.Range(15f, 45f), MathF.Sin(direction) * 60);
        _trails[shell].Transform.LocalPosition = place;
        // Cleared after the move, so that no ribbon joins the old place to the new one.
        _trails[shell].Clear();
    }
}
