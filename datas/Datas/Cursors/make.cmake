# The pointer for picking a colour, in the sizes for screens with 100 to 200 percent. Its tip is at the lower left.
made_data(Datas/Cursors/Images/pick.cur DEPENDS ${CMAKE_SOURCE_DIR}/resources/pick.svg ${DATAS}/makecursor.py
  COMMAND python3 ${DATAS}/makecursor.py ${CMAKE_SOURCE_DIR}/resources/pick.svg ${MADE}/Datas/Cursors/Images/pick.cur
  3 29 32 48 64)
