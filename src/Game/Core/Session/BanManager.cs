namespace Vantrel.Core;

/// <summary>The player's own ban list, with one entry per line in <c>ban.txt</c> of the user folder. A # begins a comment.</summary>
public sealed class BanManager : IManager<BanManager>
{
    private readonly List<string> _banInfos = [];

    public IReadOnlyList<string> banInfos => _banInfos;

    private static string DefaultFile => Path.Combine(GamePaths.User, "ban.txt");

    public void AddBan(string info)
    {
        if (!_banInfos.Contains(info))
            _banInfos.Add(info);
        SafeFile.Replace(DefaultFile, file =>
        {
            using var writer = new StreamWriter(file, leaveOpen: true);
            _banInfos.ForEach(writer.WriteLine);
        });
    }

    /// <summary>Adds the entries of a file. Creates a missing one, for the player to fill in.</summary>
    public void QueryBanInfo(string banInfoFile)
    {
        GameLog.Info(LogModule.Platform, "QueryBanInfo: " + banInfoFile);
        try
        {
            if (!File.Exists(banInfoFile))
            {
                File.Create(banInfoFile).Dispose();
                GameLog.Info(LogModule.Platform, "Ban File Created at " + Path.GetFullPath(banInfoFile));
                return;
            }

            foreach (string line in File.ReadLines(banInfoFile))
            {
                string entry = line.Split('#')[0];
                if (!_banInfos.Contains(entry))
                    _banInfos.Add(entry);
            }
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.Platform, "Failed to load ban ips", e);
        }
    }

    protected override void OnFirstFrame() => QueryBanInfo(DefaultFile);
}
