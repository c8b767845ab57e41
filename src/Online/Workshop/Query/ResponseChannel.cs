using WorkshopNetwork.Lobby;

namespace Frontend.Runtime.Impl.WorkshopImpl.Query;

/// <summary>
/// Request/response correlation by order: the waiting requests of one type. Answers have no id, but arrive in the order of the requests.
/// </summary>
internal sealed class ResponseChannel<T> where T : class
{
    private readonly Queue<Waiter<T>> _waiters = [];

    public Waiter<T> AddWaiter()
    {
        var waiter = new Waiter<T>();
        _waiters.Enqueue(waiter);
        return waiter;
    }

    public void Complete(T response)
    {
        // A request that has timed out still consumes its answer, or the next one would get it.
        if (!_waiters.TryDequeue(out Waiter<T>? waiter))
            GameLog.Info(LogModule.Network, $"Workshop rsp {typeof(T).Name} arrived with no pending request");
        else if (!waiter.TryComplete(response))
            GameLog.Info(LogModule.Network, $"Workshop rsp {typeof(T).Name} arrived after its request timed out — dropped");
    }

    /// <summary>Fails all requests when the connection ends, since their answers are lost.</summary>
    public void FailAll()
    {
        while (_waiters.TryDequeue(out Waiter<T>? waiter))
            waiter.Fail("kcp disconnected");
    }
}

/// <summary>Requests for the addresses of packages. Their answers are correlated by the package's GUID.</summary>
internal sealed class UrlResponseChannel
{
    private readonly List<(string Guid, Waiter<RspQueryModPackageUrl> Waiter)> _waiters = [];

    public Waiter<RspQueryModPackageUrl> AddWaiter(string guid)
    {
        var waiter = new Waiter<RspQueryModPackageUrl>();
        _waiters.Add((guid, waiter));
        return waiter;
    }

    public void Complete(RspQueryModPackageUrl response)
    {
        _waiters.RemoveAll(static pair => pair.Waiter.IsCompleted);
        int at = _waiters.FindIndex(pair => pair.Guid == response.FileMeta?.Guid);
        if (at < 0)
        {
            GameLog.Info(LogModule.Network, $"Workshop url rsp without pending request: {response.FileMeta?.Guid}");
            return;
        }

        _waiters[at].Waiter.TryComplete(response);
        _waiters.RemoveAt(at);
    }

    public void FailAll()
    {
        foreach ((_, Waiter<RspQueryModPackageUrl> waiter) in _waiters)
            waiter.Fail("kcp disconnected");
        _waiters.Clear();
    }
}

/// <summary>A request that waits for its answer, with a timeout in real time.</summary>
internal sealed class Waiter<T> where T : class
{
    private T? _response;
    private string? _failure;

    public bool IsCompleted => _response is not null || _failure is not null;

    public bool TryComplete(T response)
    {
        if (IsCompleted)
            return false;

        _response = response;
        return true;
    }

    public void Fail(string reason) => _failure ??= reason;

    public async Task<WorkshopQueryResult<T>> WaitAsync(TimeSpan timeout)
    {
        double end = GameTime.RealNow + timeout.TotalSeconds;
        await Frame.Until(() => IsCompleted || GameTime.RealNow >= end);
        if (!IsCompleted)
            Fail("kcp rsp timeout");
        return _response is { } response ? WorkshopQueryResult<T>.Success(response) : WorkshopQueryResult<T>.Transport(_failure);
    }
}
