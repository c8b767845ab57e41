using System.Security.Cryptography;
using System.Text;

namespace Vantrel.Server;

/// <summary>
/// Secrets of lobby and battle servers. One is for registering battle servers; with the other, the lobby signs the tickets that players show in
/// battle. Made at the first start. Further battle servers get a copy of the file.
/// </summary>
public sealed class BattleKeys
{
    public const string FileName = "battle-keys.json";

    public string RegisterSecret { get; set; } = "";
    public string TicketKey { get; set; } = "";

    /// <param name="isMaker">Whether this machine runs the lobby, and so makes the keys.</param>
    public static BattleKeys Load(string folder, bool isMaker)
    {
        string path = Path.Combine(folder, FileName);
        if (!File.Exists(path))
        {
            if (!isMaker)
                throw new InvalidOperationException($"{path} is missing. Copy it from the data folder of the lobby's machine.");

            var made = new BattleKeys { RegisterSecret = NewKey(), TicketKey = NewKey() };
            PrivateFile.Write(path, Encoding.UTF8.GetBytes(WebJson.Write(made)));
            return made;
        }

        BattleKeys? keys = WebJson.Read<BattleKeys>(File.ReadAllText(path));
        if (string.IsNullOrWhiteSpace(keys?.RegisterSecret) || string.IsNullOrWhiteSpace(keys.TicketKey))
            throw new InvalidOperationException($"{path} lacks a key. Without keys anybody could enter any battle. Delete the file, and the next start makes new ones.");
        return keys;
    }

    private static string NewKey() => Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(32));
}
