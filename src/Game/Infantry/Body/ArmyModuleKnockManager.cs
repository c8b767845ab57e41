/*
 * Derives the verdict from the modules' present state on every call and keeps no tally between
 * calls.
 */
namespace Vantrel.Core.FPS;

/// <summary>Decides when destroyed parts kill a soldier: his head or his heart, or all others.</summary>
public sealed class ArmyModuleKnockManager(IReadOnlyList<InternalModule> modules) : AbstractKnockManager
{
    public override ModuleKnockdownType GetKnockdownType()
    {
        (int others, int lost) = (0, 0);
        for (int i = 0; i < modules.Count; i++)
        {
            bool isDestroyed = modules[i].Component?.IsModuleDestroyed() == true;
            if (modules[i].moduleType is not (EInternalModuleType.Head or EInternalModuleType.Heart))
                (others, lost) = (others + 1, lost + (isDestroyed ? 1 : 0));
            else if (isDestroyed)
                return ModuleKnockdownType.main_structure;
        }

        // With nine other parts, eight lost give none and nine give main_part. Without the first
        // test, a soldier with no such parts would pass as 0 == 0.
        return others > 0 && lost == others ? ModuleKnockdownType.main_part : ModuleKnockdownType.none;
    }
}
