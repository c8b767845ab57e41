namespace Vantrel.Core;

/// <summary>A part of the wanted kind, as it stands in the scene. All three are null if there is none.</summary>
public readonly record struct FoundPart<TData, TRef>(DIYRuntimeBindingData? Binding, TData? Data, TRef? Reference) where TData : class where TRef : class;

// Finds parts among those of a design. A kind also stands for those derived from it, except where it says otherwise.
public static partial class DIYCreateVehicleUtil
{
    public static List<FoundPart<TData, TRef>> FindDataList<TData, TRef>(IEnumerable<DIYRuntimeBindingData> bindings) where TData : class where TRef : class =>
        [.. Find<TData, TRef>(bindings)];

    /// <summary>The first that is marked as the main one.</summary>
    public static FoundPart<TData, TRef> FindMainData<TData, TRef>(IEnumerable<DIYRuntimeBindingData> bindings) where TData : class where TRef : class =>
        Find<TData, TRef>(bindings).FirstOrDefault(static part => part.Binding!.rule.isMain);

    /// <summary>Those that are not marked.</summary>
    public static List<FoundPart<TData, TRef>> FindSubDataList<TData, TRef>(IEnumerable<DIYRuntimeBindingData> bindings) where TData : class where TRef : class =>
        [.. Find<TData, TRef>(bindings).Where(static part => !part.Binding!.rule.isMain)];

    /// <summary>The parts of exactly this kind that a design uses and that are installed. Nothing has to be built for this.</summary>
    public static Dictionary<DIYUserDefined.Rule, T> GetDataListFromUserDefined<T>(DIYUserDefined userDefined) where T : DIYBaseData
    {
        var found = new Dictionary<DIYUserDefined.Rule, T>();
        foreach (DIYUserDefined.Rule rule in userDefined.rules)
        {
            if (DIYDataManager.Instance.GetData(rule.itemGuid) is T data && data.GetType() == typeof(T))
                found[rule] = data;
        }

        return found;
    }

    private static IEnumerable<FoundPart<TData, TRef>> Find<TData, TRef>(IEnumerable<DIYRuntimeBindingData> bindings) where TData : class where TRef : class
    {
        foreach (DIYRuntimeBindingData binding in bindings)
        {
            if (binding.baseData is TData data && binding.reference is TRef reference)
                yield return new FoundPart<TData, TRef>(binding, data, reference);
        }
    }
}
