using System.Runtime;

namespace Vantrel.Engine;

/// <summary>
/// Multi-core JIT, for a faster start: the runtime records which methods it compiled, and next time compiles them ahead on another core.
/// </summary>
public static class StartupProfile
{
    /// <summary>
    /// Must be called as early as possible after <see cref="GamePaths"/> is configured. A missing or outdated profile does no
    /// harm.
    /// </summary>
    public static void Begin()
    {
        ProfileOptimization.SetProfileRoot(GamePaths.User);
        ProfileOptimization.StartProfile("start-order");
    }
}
