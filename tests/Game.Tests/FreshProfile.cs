using System.Runtime.CompilerServices;
using Frontend.Runtime;
using Vantrel.Core;

namespace Vantrel.Tests;

/// <summary>
/// Each game begins like the first one on a new machine, whatever settings the test before has changed. A test about what is
/// kept from one start to the next takes a home folder of its own.
/// </summary>
internal static class FreshProfile
{
    [ModuleInitializer]
    internal static void Prepare()
    {
        OnlineLayer.Register();
        HeadlessGame.Starting += static () =>
        {
            // A start that finds the cache filled takes other frames than the first one.
            foreach (string kept in new[] { "saves", "mods/asset-cache" })
                RetryingFile.DeleteFolder(Path.Combine(TestHome.Folder, kept));
        };
    }
}
