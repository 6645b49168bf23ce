/*
 * Builds turning holders and, with them, a catalogue of tools for tests. One default model is made
 * for each kind of insert and each groove type, and its thickness and parameters go into a new
 * tool for every holder style that suits the insert. The same hand and units are used for all
 * holders.
 */
#pragma once

#include "cadcam/toolparts/turning/HolderStyles.h"
#include "cadcam/tools/turning/TurningTools.h"

#include <vector>

using TurningToolPointer = misc::kxAutoPointer<cadcam::kxTypedExtrudedTool>;

inline cadcam::kxTool::Holder MakeTurningHolder(cadcam::InsertType insert, std::uint32_t style,
                                                cadcam::TurningHand hand = cadcam::TurningHand::Right,
                                                measures::Units units = measures::Units::METRIC)
{
    cadcam::kxTurningSolidDefinitionData<double> data(units, insert, style);
    // The hand must be in the data before the definition is built from it.
    data.SetHand(hand);
    return cadcam::kxTool::Holder(cadcam::kxTurningSolidDefinition<double>(data));
}

/// Every default insert in every default holder for it.
inline std::vector<TurningToolPointer> MakeTurningCatalogue(cadcam::TurningHand hand,
                                                            measures::Units units = measures::Units::METRIC)
{
    using namespace cadcam;
    std::vector<TurningToolPointer> tools;
    const auto add = [&]<class Tool>(const Tool& model)
    {
        // Styles that IsValidDefinitionType denies for the insert are left out, so a model may
        // bring fewer than eleven tools.
        for (std::uint32_t style = 0; style <= 10; ++style)
            if (IsValidDefinitionType(Tool::insertType, style))
                tools.emplace_back(new Tool(MakeTurningHolder(Tool::insertType, style, hand, units),
                                            model.GetThickness(), model.GetParameters()));
    };
    add(kxTriangleTurningTool(units));
    add(kxDiamondTurningTool(units));
    add(kxParallelogramTurningTool(units));
    add(kxSquareTurningTool(units));
    add(kxPentagonalTurningTool(units));
    add(kxHexagonalTurningTool(units));
    add(kxOctagonalTurningTool(units));
    add(kxRoundTurningTool(units));
    for (std::uint32_t type = 0; type < 5; ++type)
        add(kxGrooveTurningTool(GrooveType(type), units));
    return tools;
}
