namespace Vantrel.Core;

/// <summary>
/// Fills the pictures of a list, the first ones first and a few at a time. An element that shows something else by the time its
/// picture arrives does not get it.
/// </summary>
/// <typeparam name="T">What the pictures show.</typeparam>
public abstract class ThumbnailBinder<T>(int maxConcurrentLoads) where T : class
{
    private readonly int _maxConcurrentLoads = Math.Max(1, maxConcurrentLoads);

    /// <summary>What each element waits for.</summary>
    private readonly Dictionary<Icon, LoadRequest> _requests = [];
    private readonly Dictionary<Icon, CacheLease<UiSprite>> _shown = [];

    /// <summary>Not begun yet, the oldest first.</summary>
    private readonly List<LoadRequest> _pending = [];
    private int _activeLoadCount;
    private bool _isStartingLoads;

    /// <summary>Shows a picture in place of the one before.</summary>
    /// <param name="thumb">The element; without one nothing happens.</param>
    /// <param name="data">What the picture shows; without it the element stays empty.</param>
    /// <param name="order">Lower ones load first.</param>
    public void Load(Icon? thumb, T? data, int order)
    {
        Reset(thumb);
        if (thumb is null || data is null)
            return;

        // Waiting behind others for what is at hand would leave the element empty for a moment.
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

    /// <summary>Empties an element.</summary>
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

    /// <summary>Lets all pictures go. The elements keep what they show: whoever uses them again resets them.</summary>
    public void DisposeAll()
    {
        _requests.Clear();
        _pending.Clear();
        foreach (CacheLease<UiSprite> picture in _shown.Values)
            picture.Dispose();
        _shown.Clear();
    }

    /// <summary>Under this <see cref="ThumbnailCacheManager"/> keeps the picture.</summary>
    protected abstract string KeyOf(T data);

    /// <summary>Null if there is no picture.</summary>
    protected abstract Task<CacheLease<UiSprite>?> LoadHandleAsync(T data);

    private void StartPendingLoads()
    {
        // A picture that is at hand arrives while the loop below still runs, which then goes on by itself.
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
