using Frontend.Runtime.Impl.WorkshopImpl.Extension;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl;

/// <summary>
/// Determines the packages that every player must have: from the server, from its last cached answer, or from the game's own list. The
/// start waits for it, with a short timeout.
/// </summary>
public static class ForceInstallConfigResolver
{
    private const string CACHE_FILE = "preinstall-config.json";
    private const float RESOLVE_TIMEOUT_SEC = 5;
    private const int MaxPackages = 500;

    /// <summary>Completes when the list is known. Null without a request.</summary>
    private static TaskCompletionSource? _gate;
    private static List<string> _builtInFallback = [];

    private static string CachePath => Path.Combine(GamePaths.User, CACHE_FILE);

    /// <summary>Starts to determine the required packages. Later answers of the previous server are ignored.</summary>
    public static void Begin(List<string>? fallbackGuids)
    {
        TaskCompletionSource? before = _gate;
        _builtInFallback = fallbackGuids ?? [];
        _gate = new TaskCompletionSource();
        before?.TrySetResult();
        ResolveAsync(_gate).Forget("Asking for the packages that everybody must have");
    }

    /// <summary>Waits until the list is known. Completes at once if no request was started.</summary>
    public static async Task WaitUntilResolved()
    {
        while (_gate is { Task.IsCompleted: false } gate)
            await gate.Task;
    }

    /// <summary>Drops the current request.</summary>
    internal static void Forget() => _gate = null;

    private static async Task ResolveAsync(TaskCompletionSource gate)
    {
        string platform = LobbyExtension.AssetTargets[0].ToWireString();
        string clientVersion = LobbyExtension.ToWire(WorkshopQueryProvider.BuildClientMeta().ClientVersion)!;
        FetchAsync(gate, platform, clientVersion).Forget("Preinstall config");
        await Frame.DelayReal(RESOLVE_TIMEOUT_SEC);
        if (gate.Task.IsCompleted)
            return;

        GameLog.Error(LogModule.Network, "Preinstall config timed out, using local fallback");
        Apply(gate, ReadCache(platform, clientVersion) ?? _builtInFallback);
    }

    private static async Task FetchAsync(TaskCompletionSource gate, string platform, string clientVersion)
    {
        WorkshopQueryResult<PreinstallConfig> reply =
            await WorkshopBackendApi.GetJsonAsync<PreinstallConfig>($"{WebPaths.PackagesPreinstall}?platform={platform}&clientVersion={clientVersion}");
        if (gate != _gate)
            return;

        if (!reply.Ok)
        {
            GameLog.Error(LogModule.Network, $"Preinstall config fetch failed: {reply.Error}");
            Apply(gate, ReadCache(platform, clientVersion) ?? _builtInFallback);
        }
        else if (reply.Value.configured)
        {
            // Cache the list even if it comes too late for this start: the next start can use it.
            WriteCache(new CacheData { platform = platform, clientVersion = clientVersion, guids = reply.Value.guids, server = Servers.Current!.Id });
            Apply(gate, reply.Value.guids);
        }
        else
        {
            WriteCache(null);
            Apply(gate, _builtInFallback);
        }
    }

    /// <summary>Makes the given list that of the required packages. Only the first list of each request counts.</summary>
    private static void Apply(TaskCompletionSource gate, List<string> guids)
    {
        if (gate.Task.IsCompleted)
            return;

        List<string> list = WorkshopService.ForceInstallPackageGuids;
        list.Clear();
        list.AddRange(guids.Where(static guid => !string.IsNullOrEmpty(guid)).Distinct().Take(MaxPackages));
        GameLog.Info(LogModule.Network, $"Force-install list resolved: {list.Count} packages");
        gate.SetResult();
    }

    /// <summary>Reads the cached list. Null if there is no readable one of this server for this system and edition.</summary>
    private static List<string>? ReadCache(string platform, string clientVersion)
    {
        try
        {
            return File.Exists(CachePath) && WebJson.Read<CacheData>(File.ReadAllText(CachePath)) is { } cache
                && Servers.Current?.MatchesId(cache.server) == true && (cache.platform, cache.clientVersion) == (platform, clientVersion)
                ? cache.guids
                : null;
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.Network, $"Preinstall cache read failed: {e.Message}");
            return null;
        }
    }

    /// <param name="cache">Null deletes the file.</param>
    private static void WriteCache(CacheData? cache)
    {
        try
        {
            if (cache is null)
                RetryingFile.Delete(CachePath);
            else
                File.WriteAllText(CachePath, WebJson.Write(cache));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.Network, $"Preinstall cache {(cache is null ? "delete" : "write")} failed: {e.Message}");
        }
    }

    private sealed class CacheData
    {
        public string platform = "", clientVersion = "";
        public List<string> guids = [];
        public string server = "";
    }
}
