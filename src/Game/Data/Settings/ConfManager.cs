namespace Vantrel.Core;

/// <summary>
/// Reads the player's <c>battleConfig.yaml</c> in the background, and writes a commented example beside it at every start. A battle may
/// begin when <see cref="IThreadManager{T}.isThreadComplete"/> is true.
/// </summary>
public sealed class ConfManager : IThreadManager<ConfManager>
{
    private readonly string _confStorage = Path.Combine(GamePaths.Saves, "battleConfig.yaml");

    private readonly SaveLock _saves = SceneHost.Current.Service<SaveLock>();

    public Conf conf { get; private set; } = new();

    protected override void ThreadTask()
    {
        WriteExample();
        try
        {
            if (YamlUtil.DeserializeYamlFromFile<Conf>(_confStorage, _saves.AddSkippedFile) is not { } own)
                return;

            if (own.versionCode == conf.versionCode)
            {
                conf = own;
                return;
            }

            GameLog.Error(LogModule.Resource, "BattleConfig Yaml version error");
            _saves.AddSkippedFile(_confStorage, new BadDataException($"verion: {own.versionCode}"));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.Resource, $"The battle rules cannot be read: {e.Message}");
            _saves.AddSkippedFile(_confStorage, e);
        }
    }

    /// <summary>Writes the example file. If that fails, the player's rules still apply.</summary>
    private void WriteExample()
    {
        try
        {
            YamlUtil.SerializeYamlWithCommentToFile(_confStorage + ".default", conf);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            EngineLog.Warning($"The example of the battle rules cannot be written: {e.Message}");
        }
    }
}
