using Microsoft.Extensions.Configuration.EnvironmentVariables;

namespace Vantrel.Server;

/// <summary>
/// Environment variables as settings. Single words such as "DATA" may be meant for any program, so these need the server's name in front, as in
/// "TARNHOLD_DATA". A plain "DATA" still counts if its folder holds a server's data.
/// </summary>
internal sealed class ServerEnvironment : EnvironmentVariablesConfigurationProvider, IConfigurationSource
{
    private const string Prefix = "TARNHOLD_";

    public IConfigurationProvider Build(IConfigurationBuilder builder) => this;

    public override void Load()
    {
        base.Load();
        foreach (string word in new[] { nameof(ServerSettings.Data), nameof(ServerSettings.Role), nameof(ServerSettings.Lobby) })
        {
            // Older versions read the plain word. It still counts if its folder holds a server's data.
            bool isInUse = word == nameof(ServerSettings.Data) && Data.TryGetValue(word, out string? folder) && folder is { Length: > 0 } && ServerHost.HoldsData(folder);
            if (Data.TryGetValue(Prefix + word, out string? ours))
                Data[word] = ours;
            else if (!isInUse)
                Data.Remove(word);
        }
    }
}
