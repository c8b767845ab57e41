using System.Security.Cryptography;
using System.Text;

namespace Vantrel.Server;

/// <summary>The only script of the pages: it keeps a second click on a button from sending the form twice. Pages work without it, too.</summary>
public static class PageScript
{
    /// <summary>
    /// The script's text. The button is blocked for 20 s, as people on a slow line click again after some seconds. After a return to the page or
    /// a change in the form, it works at once, and so does another button.
    /// </summary>
    public const string Text =
        "let button, sent;" +
        "addEventListener('submit', click => {" +
        " const now = click.submitter || click.target;" +
        " if (now === button && click.timeStamp - sent < 20000) click.preventDefault();" +
        " else [button, sent] = [now, click.timeStamp];" +
        "});" +
        "for (const change of ['input', 'pagehide']) addEventListener(change, () => button = null);";

    /// <summary>Hash for the Content-Security-Policy: browsers run no other script.</summary>
    public static readonly string Digest = $"sha256-{Convert.ToBase64String(SHA256.HashData(Encoding.UTF8.GetBytes(Text)))}";
}
