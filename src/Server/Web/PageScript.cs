using System.Security.Cryptography;
using System.Text;

namespace Vantrel.Server;

/// <summary>The only script of the pages: a double-click on a button sends its form once. Without scripts they work, too.</summary>
public static class PageScript
{
    /// <summary>Whoever comes back to a page may send its form again at once, and another button is another wish.</summary>
    public const string Text =
        "let button, sent;" +
        "addEventListener('submit', click => {" +
        " const now = click.submitter || click.target;" +
        " if (now === button && click.timeStamp - sent < 2000) click.preventDefault();" +
        " else [button, sent] = [now, click.timeStamp];" +
        "});" +
        "addEventListener('pagehide', () => button = null);";

    /// <summary>By which browsers know it: they run no other one.</summary>
    public static readonly string Digest = $"sha256-{Convert.ToBase64String(SHA256.HashData(Encoding.UTF8.GetBytes(Text)))}";
}
