using System.Runtime.CompilerServices;
using Vantrel.Core;

namespace Vantrel.Tests;

/// <summary>
/// Each game begins like the first one on a new machine, whatever settings the test before has changed. A test about what is
/// kept from one start to the next takes a home folder of its own.
/// </summary>
internal static class FreshProfile
{
    [ModuleInitializer]
    internal static void Prepare() => HeadlessGame.Starting += static () =>
    {
        string saves = Path.Combine(TestHome.Folder, "saves");
        if (Directory.Exists(saves))
            Directory.Delete(saves, recursive: true);
    };
}
