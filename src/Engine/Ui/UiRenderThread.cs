namespace Vantrel.Engine;

/// <summary>Paints the interface on a separate thread, while the main thread draws the scene.</summary>
public sealed class UiRenderThread : IDisposable
{
    private static readonly TimeSpan JoinTimeout = TimeSpan.FromSeconds(5);

    private readonly UiHost _ui;
    private readonly Action _release;
    private readonly Thread _thread;
    private readonly SemaphoreSlim _begin = new(0);
    private readonly SemaphoreSlim _done = new(0);
    private bool _isOver;

    /// <param name="release">Called on the render thread before it ends.</param>
    public UiRenderThread(UiHost ui, Action release)
    {
        _ui = ui;
        _release = release;
        _thread = new Thread(Run) { Name = "Interface painter", IsBackground = true };
        _thread.Start();
    }

    /// <summary>True from <see cref="Begin"/> to <see cref="Finish"/>.</summary>
    public bool IsPainting { get; private set; }

    public void Begin()
    {
        IsPainting = true;
        _begin.Release();
    }

    /// <summary>Waits until the frame is painted.</summary>
    public void Finish()
    {
        if (!IsPainting)
            return;

        _done.Wait();
        IsPainting = false;
    }

    public void Dispose()
    {
        Finish();
        _isOver = true;
        _begin.Release();
        if (!_thread.Join(JoinTimeout))
            EngineLog.Warning("The painter of the interface did not end.");
    }

    private void Run()
    {
        while (true)
        {
            _begin.Wait();
            if (_isOver)
            {
                _release();
                return;
            }

            try
            {
                _ui.Paint();
            }
            catch (Exception e)
            {
                EngineLog.Error($"The interface could not be painted: {e.Message}", e);
            }

            _done.Release();
        }
    }
}
