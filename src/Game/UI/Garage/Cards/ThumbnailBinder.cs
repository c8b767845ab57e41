namespace Vantrel.Core;

/// <summary>
/// Loads the thumbnails of a list by priority, with bounded concurrency. A result is dropped if its element shows something else by then.
/// </summary>
/// <typeparam name="T">Type of the objects shown.</typeparam>
public abstract class ThumbnailBinder<T>(int maxConcurrentLoads) where T : class
{
    private readonly int _maxConcurrentLoads = Math.Max(1, maxConcurrentLoads);

    /// <summary>The request that each element waits for.</summary>
    private readonly Dictionary<Icon, LoadRequest> _requests = [];
    private readonly Dictionary<Icon, CacheLease<UiSprite>> _shown = [];

    /// <summary>Requests not started yet, oldest first.</summary>
    private readonly List<LoadRequest> _pending = [];
    private int _activeLoadCount;
    private bool _isStartingLoads;

    /// <summary>Replaces an element's thumbnail.</summary>
    /// <param name="thumb">The element; null does nothing.</param>
    /// <param name="data">The object to show; null leaves the element empty.</param>
    /// <param name="order">Lower ones load first.</param>
    public void Load(Icon? thumb, T? data, int order)
    {
        Reset(thumb);
        if (thumb is null || data is null)
            return;

        // Show cached thumbnails at once: in the queue, the element would be empty for a moment.
        if (ThumbnailCacheManager.Instance.TryAcquire(KeyOf(data)) is { } known)
        {
            Show(thumb, data, order, known);
            return;
        }

        var request = new LoadRequest(thumb, data, order);
        _requests.Add(thumb, request);
        _pending.Add(request);
        StartPendingLoads();
    }

    /// <summary>Clears an element and cancels its request.</summary>
    public void Reset(Icon? thumb)
    {
        if (thumb is null)
            return;

        if (_requests.Remove(thumb, out LoadRequest? request))
            _pending.Remove(request);
        if (_shown.Remove(thumb, out CacheLease<UiSprite>? picture))
            picture.Dispose();
        thumb.Sprite = null;
    }

    /// <summary>Releases all thumbnails. The elements still show them, and must be reset before reuse.</summary>
    public void DisposeAll()
    {
        _requests.Clear();
        _pending.Clear();
        foreach (CacheLease<UiSprite> picture in _shown.Values)
            picture.Dispose();
        _shown.Clear();
    }

    /// <summary>Key of the thumbnail in the <see cref="ThumbnailCacheManager"/>.</summary>
    protected abstract string KeyOf(T data);

    /// <summary>Returns null if there is no image.</summary>
    protected abstract Task<CacheLease<UiSprite>?> LoadHandleAsync(T data);

    private void StartPendingLoads()
    {
        // A cached thumbnail completes synchronously, and calls this method again while the loop below is running.
        if (_isStartingLoads)
            return;

        _isStartingLoads = true;
        while (_activeLoadCount < _maxConcurrentLoads && _pending.MinBy(static request => request.Order) is { } next)
        {
            _pending.Remove(next);
            _activeLoadCount++;
            LoadAsync(next).Forget("Loading a thumbnail");
        }

        _isStartingLoads = false;
    }

    private async Task LoadAsync(LoadRequest request)
    {
        try
        {
            CacheLease<UiSprite>? picture = await LoadHandleAsync(request.Data);
            if (_requests.GetValueOrDefault(request.Thumb) != request)
            {
                picture?.Dispose();
                return;
            }

            if (picture is not null)
                Show(request.Thumb, request.Data, request.Order, picture);
        }
        finally
        {
            if (_requests.GetValueOrDefault(request.Thumb) == request)
                _requests.Remove(request.Thumb);
            _activeLoadCount--;
            StartPendingLoads();
        }
    }

    private void Show(Icon thumb, T data, int order, CacheLease<UiSprite> picture)
    {
        _shown.Add(thumb, picture);
        picture.OnForgotten = () => Load(thumb, data, order);
        thumb.Sprite = picture.Data;
    }

    private sealed class LoadRequest(Icon thumb, T data, int order)
    {
        public Icon Thumb => thumb;
        public T Data => data;
        public int Order => order;
    }
}
