using System.Runtime;

namespace Vantrel.Engine;

/// <summary>Most of a start is spent compiling. The runtime can note what it compiled, and next time do that ahead on another core.</summary>
public static class StartupProfile
{
    /// <summary>As early as possible, once <see cref="GamePaths"/> is configured. A note that is missing or out of date does no harm.</summary>
    public static void Begin()
    {
        ProfileOptimization.SetProfileRoot(GamePaths.User);
        ProfileOptimization.StartProfile("start-order");
    }
}
