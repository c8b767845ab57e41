using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>One server, as <c>servers.json</c> lists it. What is left out follows from the address of its pages.</summary>
public sealed class ServerEntry
{
    public const int LobbyPort = 9001, WorkshopPort = 10910, WebPort = 10911;

    /// <summary>For the player, where there is a choice.</summary>
    public string name = "";

    /// <summary>Its pages and requests, without a slash at the end. Empty if only the host is known: then there is just the lobby, for guests.</summary>
    public string web = "";

    /// <summary>SHA-256 of the one certificate that counts besides generally valid ones. Empty for none.</summary>
    public string fingerprint = "";

    /// <summary>The links for rooms and battles, and for lists of packages.</summary>
    public string lobbyHost = "", workshopHost = "";
    public int lobbyPort = LobbyPort, workshopPort = WorkshopPort;

    /// <summary>Further places with the files below <c>/gcs/</c>.</summary>
    public List<string> mirrors = [];

    /// <summary>Of the envelope around requests, if the server's operator has chosen others.</summary>
    public string envelopeKey = "", envelopeIv = "";

    /// <summary>
    /// Reads what a server prints for its friends, <c>https://HOST:PORT#sha256=…</c>, or just its host. Plain HTTP is good for this
    /// machine alone.
    /// </summary>
    public static bool TryParse(string address, [NotNullWhen(true)] out ServerEntry? entry)
    {
        entry = null;
        address = address.Trim();
        if (!address.Contains("://"))
        {
            if (Uri.CheckHostName(address.Trim('[', ']')) == UriHostNameType.Unknown)
                return false;

            entry = new ServerEntry { name = address, lobbyHost = address, workshopHost = address };
            return true;
        }

        if (!Uri.TryCreate(address, UriKind.Absolute, out Uri? uri) || uri.Scheme != Uri.UriSchemeHttps && !(uri.Scheme == Uri.UriSchemeHttp && uri.IsLoopback))
            return false;

        const string print = "#sha256=";
        entry = new ServerEntry
        {
            name = uri.Host,
            web = uri.GetLeftPart(UriPartial.Path).TrimEnd('/'),
            fingerprint = uri.Fragment.StartsWith(print, StringComparison.OrdinalIgnoreCase) ? uri.Fragment[print.Length..] : "",
            lobbyHost = uri.IdnHost,
            workshopHost = uri.IdnHost
        };
        return true;
    }
}
