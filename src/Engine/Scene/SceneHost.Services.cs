namespace Vantrel.Engine;

public sealed partial class SceneHost
{
    private static int _lastSlot;
    // This array is replaced, never changed in place: a service that is created in the middle of a phase takes part from the next phase on.
    private SceneService[] _services = [];
    private SceneService?[] _serviceSlots = new SceneService?[16];

    /// <summary>The service of this class in this host, created on first use.</summary>
    public T Service<T>() where T : SceneService, new()
    {
        int slot = ServiceSlot<T>.Index;
        if (slot < _serviceSlots.Length && _serviceSlots[slot] is T service)
            return service;

        return (T)AddService(new T(), slot);
    }

    /// <summary>Adds a ready service, for services that need something from the launcher.</summary>
    public T AddService<T>(T service) where T : SceneService => (T)AddService(service, ServiceSlot<T>.Index);

    private SceneService AddService(SceneService service, int slot)
    {
        CheckThread();
        if (slot >= _serviceSlots.Length)
            Array.Resize(ref _serviceSlots, slot * 2);
        if (_serviceSlots[slot] is not null)
            throw new InvalidOperationException($"This host already has a {service.GetType().Name}.");

        service.Host = this;
        _serviceSlots[slot] = service;
        _services = [.. _services.Append(service).OrderBy(s => s.Order).ThenBy(s => s.GetType().Name, StringComparer.Ordinal)];
        service.OnStart();
        return service;
    }

    private void RunServices(Action<SceneService, float> call, float value)
    {
        foreach (SceneService service in _services)
        {
            try
            {
                call(service, value);
            }
            catch (Exception e)
            {
                EngineLog.Error($"{service.GetType().Name} failed: {e.Message}", e);
            }
        }
    }

    private static class ServiceSlot<T>
    {
        public static readonly int Index = Interlocked.Increment(ref _lastSlot) - 1;
    }
}
