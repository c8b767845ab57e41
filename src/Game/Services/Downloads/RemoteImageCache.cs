using Avalonia;
using Avalonia.Controls;
using Avalonia.VisualTree;

namespace Vantrel.Core;

/// <summary>
/// LRU cache of pictures from servers, with a byte budget. Pictures are kept while elements show them. Unused ones are evicted when there
/// are too many, or memory runs short. Main thread only.
/// </summary>
public sealed class RemoteImageCache
{
    /// <summary>Sizes that screens request: the longer side in pixels.</summary>
    public const int SizeThumb = 256, SizeCard = 512, SizeHero = 1024;
    public const int DefaultCapacity = 96;
    private const int TimeoutSeconds = 15, MaxFileBytes = 16 << 20;
    private const long NormalBudgetBytes = 48 << 20, ElevatedBudgetBytes = 24 << 20, HighBudgetBytes = 12 << 20, CriticalBudgetBytes = 4 << 20;

    private static readonly AttachedProperty<string?> WantedProperty = AvaloniaProperty.RegisterAttached<RemoteImageCache, Icon, string?>("Wanted");
    private static RemoteImageCache? _default;
    private static SceneHost? _host;

    private readonly int _capacity;
    private readonly Lazy<HttpClient> _http;

    /// <summary>Addresses, the least recently used first.</summary>
    private readonly LinkedList<string> _lru = [];
    private readonly Dictionary<string, Entry> _entries = [];
    private readonly Dictionary<Control, string> _holders = [];
    private readonly List<Control> _sweepScratch = [];

    public RemoteImageCache(int capacity, Func<HttpMessageHandler> handler)
    {
        _capacity = Math.Max(1, capacity);
        _http = new Lazy<HttpClient>(() => new HttpClient(handler()) { Timeout = Timeout.InfiniteTimeSpan, MaxResponseContentBufferSize = MaxFileBytes });
        VtrEventManager.AddListener<MemoryPressureLevelChangedEvent>(OnMemoryPressureChanged);
    }

    /// <summary>The cache that all screens share.</summary>
    public static RemoteImageCache Default
    {
        get
        {
            // Fetches still under way when a game ends never complete, so the next game of this process begins with an empty cache.
            if (_default is null || _host != SceneHost.Current)
            {
                _default?.Close();
                _default = new RemoteImageCache(DefaultCapacity, CommonDataManager.GetHttpHandler);
                _host = SceneHost.Current;
            }

            return _default;
        }
    }

    internal long Bytes { get; private set; }
    internal int Count => _entries.Count;

    private static long BudgetBytes
    {
        get
        {
            long budget = (MemoryPressureManager.IsValid ? MemoryPressureManager.Instance.Level : MemoryPressureLevel.Normal) switch
            {
                MemoryPressureLevel.Elevated => ElevatedBudgetBytes,
                MemoryPressureLevel.High => HighBudgetBytes,
                MemoryPressureLevel.Critical => CriticalBudgetBytes,
                _ => NormalBudgetBytes
            };
            return MemoryPressureManager.Is32Bit ? budget / 2 : budget;
        }
    }

    /// <summary>
    /// The picture at an address. Its longer side has at most this many pixels, unless the cache has a larger version. Null without an address,
    /// and if the picture cannot be loaded.
    /// </summary>
    public Task<UiSprite?> GetAsync(string? url, int maxSize)
    {
        if (string.IsNullOrEmpty(url))
            return Task.FromResult<UiSprite?>(null);

        maxSize = RemoteImageDecoder.ClampEdge(maxSize);
        if (_entries.TryGetValue(url, out Entry? known))
        {
            if (known.MaxSize >= maxSize)
            {
                Touch(url);
                return known.Task;
            }

            Discard(known.Node);
        }

        var entry = new Entry { Node = _lru.AddLast(url), MaxSize = maxSize, Holds = _holders.Values.Count(held => held == url) };
        _entries.Add(url, entry);
        Trim(_capacity, BudgetBytes);
        return entry.Task = LoadAsync(url, entry, known?.Task);
    }

    /// <summary>Shows the picture in the element once it has loaded, if the element is still to show it by then.</summary>
    public async Task ShowAsync(Icon element, string? url, int maxSize)
    {
        if (element.Sprite is not null && _holders.TryGetValue(element, out string? held) && held == url)
            return;

        Clear(element);
        element.SetValue(WantedProperty, url);
        UiSprite? sprite = await GetAsync(url, maxSize);
        if (sprite is null || !IsWanted(element, url))
            return;

        element.Sprite = sprite;
        HoldFor(element, url);
    }

    /// <summary>Whether the element shall still show the picture at this address, and not another one by now.</summary>
    public static bool IsWanted(Icon element, string? url) => element.GetValue(WantedProperty) == url;

    /// <summary>Empties an element that <see cref="ShowAsync"/> has filled, or is about to.</summary>
    public void Clear(Icon element)
    {
        element.Sprite = null;
        element.SetValue(WantedProperty, null);
        ReleaseFor(element);
    }

    /// <summary>Registers the element as a user of this picture, and releases its previous one.</summary>
    public void HoldFor(Control? element, string? url)
    {
        if (element is null || string.IsNullOrEmpty(url) || _holders.GetValueOrDefault(element) == url)
            return;

        ReleaseFor(element);
        _holders[element] = url;
        if (_entries.TryGetValue(url, out Entry? entry))
            entry.Holds++;
        Touch(url);
    }

    public void ReleaseFor(Control element)
    {
        if (_holders.Remove(element, out string? url) && _entries.TryGetValue(url, out Entry? entry) && entry.Holds > 0)
            entry.Holds--;
    }

    public void Touch(string url)
    {
        if (!_entries.TryGetValue(url, out Entry? entry))
            return;

        _lru.Remove(entry.Node);
        _lru.AddLast(entry.Node);
    }

    /// <summary>Evicts the loaded pictures that no element shows.</summary>
    public void ClearUnused() => Trim(0, 0);

    internal void Close() => VtrEventManager.RemoveListener<MemoryPressureLevelChangedEvent>(OnMemoryPressureChanged);

    /// <param name="smaller">The smaller version that was cached before. It is used if no larger one arrives.</param>
    private async Task<UiSprite?> LoadAsync(string url, Entry entry, Task<UiSprite?>? smaller)
    {
        UiSprite? sprite = await Work.RunIO(cancel => FetchAsync(url, entry.MaxSize, cancel));
        bool isKept = _entries.GetValueOrDefault(url) == entry;   // false if a larger version has replaced it
        if (sprite is null)
        {
            // Do not cache a failure, so that the next request tries again.
            if (isKept)
                Discard(entry.Node);
            return smaller is null ? null : await smaller;
        }

        if (!isKept)
            return sprite;

        if (Math.Max(sprite.Width, sprite.Height) < entry.MaxSize)
            entry.MaxSize = RemoteImageDecoder.MaxEdge;   // the image itself is smaller than requested: a larger size would bring nothing more
        entry.Bytes = sprite.Width * sprite.Height * 4;
        Bytes += entry.Bytes;
        CompleteLoadAsync(entry).Forget("picture cache");
        return sprite;
    }

    /// <summary>Marks a picture as loaded one frame later, so that it is not evicted before the waiting callers can hold it.</summary>
    private async Task CompleteLoadAsync(Entry entry)
    {
        await Frame.Next();
        entry.IsLoaded = true;
        Trim(_capacity, BudgetBytes);
    }

    private async Task<UiSprite?> FetchAsync(string url, int maxSize, CancellationToken cancel)
    {
        try
        {
            using var request = new HttpRequestMessage(HttpMethod.Get, url);
            byte[] body = await _http.Value.SendWithIdleTimeoutAsync(request, TimeoutSeconds, cancel).ConfigureAwait(false);
            return body.Length == 0 ? null : RemoteImageDecoder.Decode(body, AccountManager.WithoutQuery(url), maxSize);
        }
        catch (Exception e) when (e is HttpRequestException or IOException or TimeoutException)
        {
            GameLog.Error(LogModule.Network, $"[RemoteImageCache] fetch failed: {e.Message} url={AccountManager.WithoutQuery(url)}");
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.Network, $"[RemoteImageCache] fetch exception: {e.Message} url={AccountManager.WithoutQuery(url)}");
        }

        return null;
    }

    private void Trim(int keepCount, long keepBytes)
    {
        SweepDeadHolders();
        for (LinkedListNode<string>? node = _lru.First; node is not null && (_entries.Count > keepCount || Bytes > keepBytes);)
        {
            LinkedListNode<string>? next = node.Next;
            if (_entries[node.Value] is { Holds: 0, IsLoaded: true })
                Discard(node);
            node = next;
        }
    }

    // Do not dispose of the sprite: it may still be drawn. The garbage collector frees it.
    private void Discard(LinkedListNode<string> node)
    {
        _lru.Remove(node);
        if (_entries.Remove(node.Value, out Entry? entry))
            Bytes -= entry.Bytes;
    }

    private void SweepDeadHolders()
    {
        foreach (Control element in _holders.Keys)
        {
            if (!element.IsAttachedToVisualTree())
                _sweepScratch.Add(element);
        }

        foreach (Control element in _sweepScratch)
            ReleaseFor(element);
        _sweepScratch.Clear();
    }

    private void OnMemoryPressureChanged(MemoryPressureLevelChangedEvent change) => Trim(_capacity, BudgetBytes);

    private sealed class Entry
    {
        public Task<UiSprite?> Task = null!;
        public required LinkedListNode<string> Node;
        public required int MaxSize;

        /// <summary>Size of the picture in memory; 0 while it loads.</summary>
        public int Bytes;

        /// <summary>Number of elements that show the picture.</summary>
        public int Holds;

        /// <summary>Whether the picture has loaded, and all waiting callers have received it.</summary>
        public bool IsLoaded;
    }
}
