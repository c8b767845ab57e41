using System.Security.Cryptography;
using System.Text;

namespace Vantrel.Server;

/// <summary>The only script of the pages: it keeps a double-click on a button from sending the form twice. Pages work without it, too.</summary>
public static class PageScript
{
    /// <summary>The script's text. After a return to the page, the form can be sent again at once; another button always works at once.</summary>
    public const string Text =
        "let button, sent;" +
        "addEventListener('submit', click => {" +
        " const now = click.submitter || click.target;" +
        " if (now === button && click.timeStamp - sent < 2000) click.preventDefault();" +
        " else [button, sent] = [now, click.timeStamp];" +
        "});" +
        "addEventListener('pagehide', () => button = null);";

    /// <summary>Hash for the Content-Security-Policy: browsers run no other script.</summary>
    public static readonly string Digest = $"sha256-{Convert.ToBase64String(SHA256.HashData(Encoding.UTF8.GetBytes(Text)))}";
}
