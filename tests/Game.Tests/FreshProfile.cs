using System.Runtime.CompilerServices;
using Frontend.Runtime;
using Vantrel.Core;

namespace Vantrel.Tests;

/// <summary>
/// Each game starts with a new profile, whatever settings the previous test has changed. A test about saved state takes a home folder of its own.
/// </summary>
internal static class FreshProfile
{
    [ModuleInitializer]
    internal static void Prepare()
    {
        OnlineLayer.Register();
        HeadlessGame.Starting += static () =>
        {
            // Empty the cache, too: with a filled one, a start takes a different number of frames.
            foreach (string kept in new[] { "saves", "mods/asset-cache" })
                RetryingFile.DeleteFolder(Path.Combine(TestHome.Folder, kept));
        };
    }
}
