namespace Vantrel.Engine;

/// <summary>Data that particle systems need for a frame.</summary>
internal readonly record struct ParticleView(RenderWorld World, Vector3 Eye, float LongestStep);

/// <summary>Updates the particle systems in each frame. Except in headless games, the simulation runs as jobs.</summary>
public sealed class ParticleService : SceneService
{
    private const int SystemsPerJob = 4;

    /// <summary>Systems that emit or have particles. Most systems of a battle only wait for a shot.</summary>
    private readonly List<ParticleSystem> _awake = [];
    private ParticleSimulation[] _busy = new ParticleSimulation[64];
    private RenderPipeline _pipeline = null!;
    private JobHandle _job;
    private double _lastTime;

    /// <summary>Runs after everything that moves, and before the renderer collects what it draws.</summary>
    public override int Order => 900;

    internal bool IsDrawn => _pipeline.World.IsDrawn;
    internal int ParticleLimit => _pipeline.Quality.ParticleLimit;

    protected internal override void OnStart()
    {
        _pipeline = Host.Service<RenderPipeline>();
        _lastTime = Host.Now;
    }

    protected internal override void OnRender()
    {
        // No time passes while the game is paused.
        float dt = (float)(Host.Now - _lastTime);
        _lastTime = Host.Now;
        Finish();

        var view = new ParticleView(_pipeline.World, FindEye(), _pipeline.Quality.ParticleStep);
        int count = 0;
        for (int i = 0; i < _awake.Count; i++)
        {
            ParticleSystem system = _awake[i];
            try
            {
                bool isRunning = system.Advance(dt, view);
                if (!system.HasWork)
                {
                    system.IsAwake = false;
                    _awake.RemoveAt(i--);
                }

                if (!isRunning)
                    continue;
            }
            catch (Exception e)
            {
                EngineLog.Error($"The particles of '{system.Name}' failed and stay away: {e.Message}", e);
                system.Enabled = false;
                i--;
                continue;
            }

            if (count == _busy.Length)
                Array.Resize(ref _busy, count * 2);
            _busy[count++] = system.Cloud;
        }

        Array.Clear(_busy, count, _busy.Length - count);   // otherwise simulations whose vehicles are long gone stay in memory

        // Headless particles are only counted, and waking other threads would take longer than that.
        if (IsDrawn)
            _job = Jobs.Schedule(new SimulationJob(_busy), count, SystemsPerJob);
        else
            new SimulationJob(_busy).Execute(0, count);
    }

    /// <summary>Waits for the jobs. The particles may be changed afterwards.</summary>
    internal void Finish()
    {
        Jobs.Complete(_job);
        _job = default;
    }

    internal void Wake(ParticleSystem system)
    {
        if (system.IsAwake)
            return;

        system.IsAwake = true;
        _awake.Add(system);
    }

    internal void Remove(ParticleSystem system)
    {
        Finish();
        system.IsAwake = false;
        _awake.Remove(system);
    }

    /// <summary>Position of the camera that draws into the window; if none does, of another one.</summary>
    private Vector3 FindEye()
    {
        Camera? first = null;
        foreach (Camera camera in _pipeline.Cameras)
        {
            if (first is null || (camera.Target is null, -camera.Order).CompareTo((first.Target is null, -first.Order)) > 0)
                first = camera;
        }

        return first?.Transform.Position ?? Vector3.Zero;
    }

    private readonly struct SimulationJob(ParticleSimulation[] clouds) : IRangeJob
    {
        public void Execute(int start, int end)
        {
            for (int i = start; i < end; i++)
                clouds[i].Run();
        }
    }
}
