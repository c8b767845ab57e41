using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests.Hosting;

public sealed class ServerEnvironmentTests
{
    /// <summary>A variable DATA may be meant for any program. If an older server has used it, its accounts still count.</summary>
    [Fact]
    public void Single_words_count_with_the_servers_name_in_front_or_where_a_server_has_been()
    {
        string folder = Directory.CreateTempSubdirectory("tarnhold-server").FullName;
        try
        {
            Environment.SetEnvironmentVariable("DATA", folder);
            Environment.SetEnvironmentVariable("ROLE", "web");
            Environment.SetEnvironmentVariable("Lobby__Word", "1");
            Assert.Equal(("", "", "1"), (Read("Data"), Read("Role"), Read("Lobby:Word")));

            File.WriteAllText(Path.Combine(folder, BattleKeys.FileName), "");
            Assert.Equal(folder, Read("Data"));
            Environment.SetEnvironmentVariable("TARNHOLD_DATA", "elsewhere");
            Assert.Equal("elsewhere", Read("Data"));
        }
        finally
        {
            foreach (string name in new[] { "DATA", "ROLE", "Lobby__Word", "TARNHOLD_DATA" })
                Environment.SetEnvironmentVariable(name, null);
            Directory.Delete(folder, recursive: true);
        }
    }

    private static string Read(string key)
    {
        var environment = new ServerEnvironment();
        environment.Load();
        return environment.TryGet(key, out string? value) ? value! : "";
    }
}
