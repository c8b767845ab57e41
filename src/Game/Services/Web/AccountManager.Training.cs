using System.Globalization;

namespace Vantrel.Core;

// Uploads of training data, from which bots can learn to drive.
public sealed partial class AccountManager
{
    /// <summary>Whether the server still needs this map's navmesh.</summary>
    public async Task<bool> CheckNavmeshNeeded(string mapGuid, uint mapVersion) =>
        await GetAsync<NavmeshStatusContent>(WebPaths.NavmeshStatus + QueryOf(mapGuid, mapVersion)) is { needed: true };

    public Task<bool> UploadNavmesh(string mapGuid, uint mapVersion, byte[] ground) => PostBinaryAsync(WebPaths.Navmesh + QueryOf(mapGuid, mapVersion), ground);

    /// <param name="duration">In seconds.</param>
    public Task<bool> UploadBattleTrainingData(string mapGuid, uint mapVersion, string gameMode, float duration, byte[] recording) =>
        PostBinaryAsync(string.Create(CultureInfo.InvariantCulture, $"{WebPaths.BattleTraining}{QueryOf(mapGuid, mapVersion)}&gameMode={Uri.EscapeDataString(gameMode)}&duration={duration:F1}"), recording);

    private static string QueryOf(string mapGuid, uint mapVersion) => $"?mapGuid={Uri.EscapeDataString(mapGuid)}&mapVersion={mapVersion}";
}
