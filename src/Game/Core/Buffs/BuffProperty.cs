namespace Vantrel.Core;

/// <summary>
/// A value of a unit that buffs can change, such as a reload time, a speed or a view range. GetBuffValue turns the unit's own value into
/// the present one.
/// </summary>
[LuaApi]
public sealed class BuffProperty
{
    private readonly List<IBuffCaster> _buffs = [];
    private float _valConst;
    private float _valMultiplicative = 1;
    private float _valAdditive;

    public Action? OnBuffValueChanged { get; set; }

    public void AddBuff(IBuffCaster buff)
    {
        if (_buffs.Contains(buff))
        {
            GameLog.Error(LogModule.Battle, "Same buff caster can only affect one buff property");
            return;
        }

        if (buff is IModifiableBuffCaster modifiable)
            modifiable.OnBuffValueModified += RefreshValues;
        _buffs.Add(buff);
        RefreshValues();
    }

    public bool Contains(IBuffCaster buff) => _buffs.Contains(buff);

    public void RemoveBuff(IBuffCaster buff)
    {
        if (!_buffs.Contains(buff))
        {
            GameLog.Error(LogModule.Battle, $"Can not find the buff caster {buff}. Did you forget to add the caster or remove it twice?");
            return;
        }

        Forget(buff);
        _buffs.Remove(buff);
        RefreshValues();
    }

    public void RemoveAllBuffs()
    {
        foreach (IBuffCaster buff in _buffs)
            Forget(buff);
        _buffs.Clear();
        RefreshValues();
    }

    public void RefreshValues()
    {
        _valConst = 0;
        _valMultiplicative = 1;
        _valAdditive = 0;
        foreach (IBuffCaster buff in _buffs)
        {
            if (buff.IsZeroBuff)
            {
                _valConst = _valMultiplicative = _valAdditive = 0;
                return;
            }

            _valConst += buff.ConstValue;
            if (buff.IsMultipleCoff)
                _valMultiplicative *= 1 + buff.CoffValue;
            else
                _valAdditive += buff.CoffValue;
        }

        OnBuffValueChanged?.Invoke();
    }

    /// <summary>The value with all buffs. Pass 1 to get the result as a factor.</summary>
    public float GetBuffValue(float baseValue) => (_valConst + baseValue) * (_valAdditive + _valMultiplicative);

    /// <summary>Like GetBuffValue, but without the fraction.</summary>
    public int GetBuffValueInt(float baseValue) => (int)GetBuffValue(baseValue);

    private void Forget(IBuffCaster buff)
    {
        if (buff is IModifiableBuffCaster modifiable)
            modifiable.OnBuffValueModified -= RefreshValues;
    }
}
