# The pictures that the choosers show of effects, masks, motions, caption looks and transitions are drawn by
# the product's own routines.
add_executable(DrawThumbnails ${DATAS}/drawthumbnails.cpp)
target_link_libraries(DrawThumbnails editor -municode)
file(GLOB_RECURSE routines ${CMAKE_SOURCE_DIR}/editor/effects/*)
file(GLOB_RECURSE lists ${DATAS}/Datas/Effect/*.txt ${DATAS}/Datas/Masks/*.txt ${DATAS}/Datas/Caption/*.txt)
list(APPEND lists ${DATAS}/Datas/Transaction.txt)
file(GLOB_RECURSE drawings RELATIVE ${DATAS} ${DATAS}/Datas/Effect/*.svg ${DATAS}/Datas/Masks/*.svg ${DATAS}/Datas/Transitions/*.svg)
list(TRANSFORM drawings REPLACE "(.*)svg$" "${MADE}/\\1png")
set(sources ${lists} ${drawings})
list(TRANSFORM sources PREPEND Z: OUTPUT_VARIABLE arguments)
data_by_program(Datas DrawThumbnails ARGUMENTS ${arguments} DEPENDS ${sources} ${routines} ${DATAS}/drawthumbnails.cpp)
